/*
 * Registers DirectShow capture devices while their objects exist, and measures films that were
 * recorded from them. PatternDevice writes the keys of the filter's class and of the device, and
 * its destructor deletes both. The camera and its filter communicate through named events, which
 * work across processes.
 */
#include "tests/support/patterncamera.h"

#include <cmath>

#include "common/files/paths.h"
#include "common/text/strings.h"
#include "framework/wide.h"
#include "tests/support/media.h"
#include "tests/support/testclip.h"

namespace {

void Register(const std::wstring& key, const wchar_t* name, const std::wstring& text)
{
    // The size is in bytes and includes the final zero: "Both" takes 2 * 4 + 2 = 10.
    RegSetKeyValueW(HKEY_CLASSES_ROOT, key.c_str(), name, REG_SZ, text.c_str(), DWORD(2 * text.size() + 2));
}

} // namespace

PatternDevice::PatternDevice(const wchar_t* classText, const wchar_t* category, const wchar_t* name)
    : classKey(std::wstring(L"CLSID\\") + classText),
      deviceKey(std::wstring(L"CLSID\\") + category + L"\\Instance\\" + name)
{
    Register(classKey + L"\\InprocServer32", nullptr, Wide(GetModuleFolder() + "\\patterncamera.dll"));
    Register(classKey + L"\\InprocServer32", L"ThreadingModel", L"Both");
    Register(deviceKey, L"CLSID", classText);
    Register(deviceKey, L"FriendlyName", name);
    Register(deviceKey, L"Description", L"Shows the time");
}

PatternDevice::~PatternDevice()
{
    for (const std::wstring& key : {classKey, deviceKey}) RegDeleteTreeW(HKEY_CLASSES_ROOT, key.c_str());
}

PatternCamera::PatternCamera() : PatternDevice(ClassText, Category, L"Pattern camera") {}

PatternMicrophone::PatternMicrophone()
    : PatternDevice(ClassText, L"{33D9A762-90C8-11D0-BD43-00A0C911CE86}", Wide(Name).c_str())
{
}

void PatternCamera::SetFault(const wchar_t* fault)
{
    // A named event disappears with its last handle, so replacing the handle also ends the
    // previous fault.
    event.Reset(fault ? CreateEventW(nullptr, TRUE, FALSE, fault) : nullptr);
}

bool PatternCamera::IsOn()
{
    // The temporary handle is closed at once. If it were kept, the event would outlive the
    // camera's use, and the camera would seem to be on.
    return bool(CHandle(OpenEventW(SYNCHRONIZE, FALSE, On)));
}

std::vector<double> SoundDelays(const CString& path)
{
    const std::vector<int> numbers = FrameNumbers(path);
    std::vector<double> starts; // for each picture, the time of the camera at which the film has started
    // Picture number 500 at 2 seconds in the film gives 500 * 10 - 2000 = 3000 ms as the start.
    // The pictures and the lines are matched by their order.
    for (const CString& line : SplitString(Probe(path, "packet=pts_time", "-select_streams v"), "\n"))
        if (line.starts_with("pts_time=") && starts.size() < numbers.size())
            starts.push_back(numbers[starts.size()] * PatternCamera::TickMs - 1000 * std::atof(&line[9]));
    if (starts.empty()) return {};
    std::ranges::sort(starts);
    std::vector<double> delays = ClickTimes(path);
    // The median start keeps single late pictures from changing the result. Clicks are expected
    // 500 ms after each full second of the camera's time. With a start of 3000, a click at 2520
    // gives 5020, whose remainder is 20 ms late; one at 2480 gives -20. The result is therefore
    // between -500 and 500.
    for (double& click : delays) click = std::remainder(starts[starts.size() / 2] + click - 500, 1000);
    return delays;
}
