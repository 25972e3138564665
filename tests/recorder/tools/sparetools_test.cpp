#include "spare/recorder/tools/streamstripview.h"
#include "spare/recorder/tools/web/webpagedialog.h"

#include <exdispid.h>
#include <mshtmdid.h>

#include "common/system/waiting.h"
#include "framework/wide.h"
#include "tests/recorder/testrecorder.h"
#include "tests/support/picture.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"
#include "tests/support/waiting.h"

using Microsoft::WRL::ComPtr;

namespace {

struct SpareTools : testing::Test
{
    QuietRecorder recorder;
    CWnd frame;
};

// Asks the window whether the page may open this address.
bool MayGoTo(IDispatch& site, const CString& address)
{
    VARIANT_BOOL cancel = VARIANT_FALSE;
    VARIANT url{}, values[7]{};
    url.vt = VT_BSTR;
    url.bstrVal = SysAllocString(Wide(address).c_str());
    values[0].vt = VT_BYREF | VT_BOOL;
    values[0].pboolVal = &cancel;
    values[5].vt = VT_BYREF | VT_VARIANT;
    values[5].pvarVal = &url;
    DISPPARAMS arguments{values, nullptr, 7, 0};
    EXPECT_EQ(site.Invoke(DISPID_BEFORENAVIGATE2, IID_NULL, 0, DISPATCH_METHOD, &arguments, nullptr, nullptr,
                          nullptr),
              S_OK);
    SysFreeString(url.bstrVal);
    return !cancel;
}

} // namespace

TEST_F(SpareTools, AWebPageHasNoRights)
{
    WebPageDialog dialog;
    ASSERT_TRUE(dialog.Create());
    dialog.Show();
    TakePicture(dialog, "recorder-web-page");
    EXPECT_EQ(LayoutFaults(dialog), "");
    ASSERT_TRUE(dialog.view.Browser());
    for (const char* address :
         {"file:///C:/windows/system32/cmd.exe", "javascript:alert(1)", "C:\\page.htm", ""})
        EXPECT_FALSE(dialog.view.Navigate(address)) << address;

    ComPtr<IOleObject> object;
    ComPtr<IOleClientSite> client;
    ComPtr<IDispatch> site;
    ASSERT_EQ(dialog.view.Browser()->QueryInterface(IID_PPV_ARGS(&object)), S_OK);
    ASSERT_EQ(object->GetClientSite(&client), S_OK);
    ASSERT_EQ(client.As(&site), S_OK);
    VARIANT allowed{};
    DISPPARAMS none{};
    ASSERT_EQ(site->Invoke(DISPID_AMBIENT_DLCONTROL, IID_NULL, 0, DISPATCH_PROPERTYGET, &none, &allowed,
                           nullptr, nullptr),
              S_OK);
    constexpr LONG forbidden =
        DLCTL_NO_SCRIPTS | DLCTL_NO_JAVA | DLCTL_NO_RUNACTIVEXCTLS | DLCTL_NO_DLACTIVEXCTLS;
    EXPECT_EQ(allowed.lVal & forbidden, forbidden);
    EXPECT_TRUE(MayGoTo(*site.Get(), "HTTPS://example.org/"));
    EXPECT_FALSE(MayGoTo(*site.Get(), "ms-settings:"));
    EXPECT_FALSE(MayGoTo(*site.Get(), "file:///C:/"));
}

TEST_F(SpareTools, TheStripViewShowsEveryStreamOfAFilm)
{
    const CString film = recorder.folder.path + "\\a.avi";
    ASSERT_TRUE(TestClip({.seconds = 20, .options = "-q:v 2 -c:a pcm_s16le"}).Write(film));
    frame.Create({.style = WS_POPUP | WS_VISIBLE | WS_CLIPCHILDREN, .rect = {0, 0, 640, 260}});
    StreamStripView strip;
    ASSERT_TRUE(strip.Create(frame, frame.ClientRect()));
    ASSERT_TRUE(strip.Open(film));
    ASSERT_EQ(strip.Rows().size(), 2u);
    strip.Send(WM_KEYDOWN, VK_RIGHT);
    strip.Send(WM_KEYDOWN, VK_NEXT);
    EXPECT_GT(strip.Start(), 5000);
    strip.Send(WM_LBUTTONDOWN, 0, MAKELPARAM(120, 150));
    strip.Send(WM_MOUSEMOVE, 0, MAKELPARAM(360, 150));
    strip.Send(WM_LBUTTONUP);
    EXPECT_EQ(strip.CurrentRow(), 1);
    EXPECT_EQ(strip.Rows()[1].markTo - strip.Rows()[1].markFrom, 2000);
    TakePicture(strip, "recorder-stream-strip");
    strip.ScrollTo(0);
    strip.Play();
    EXPECT_TRUE(WaitUntil([&] { return strip.Start() > 500; }));
    strip.Stop();
    strip.Send(WM_KEYDOWN, VK_END);
    EXPECT_LT(strip.Start(), 20'000);

    const CString recording = recorder.folder.path + "\\a.wqz";
    ASSERT_TRUE(TestRecording({.seconds = 1}).Write(recording));
    EXPECT_TRUE(strip.Open(recording));
    EXPECT_TRUE(strip.Rows().empty());
    TakePicture(strip, "recorder-stream-strip-recording");
    EXPECT_FALSE(strip.Open(recorder.folder.path + "\\missing.avi"));
}
