/*
 * Checks the upload page of the output wizard and the client that sends a film's entry to a video
 * service. The wizard test follows typed fields into the export settings and on to the finished
 * film. The client tests skip the wizard and let test servers record what arrives. Much of the
 * proof lies in what is absent there: no password in the settings file, at the data server or on
 * an unprotected connection.
 */
#include "spare/editor/production/upload/videouploadclient.h"

#include <gmock/gmock.h>

#include "common/files/settings.h"
#include "common/files/textfile.h"
#include "editor/production/upload/resource.h"
#include "tests/editor/production/wizarduser.h"
#include "tests/support/media.h"
#include "tests/support/waiting.h"
#include "tests/support/webserver.h"
#include "tests/support/testclip.h"

using testing::HasSubstr, testing::Not;

// The characters +, &, = and % have a meaning of their own in URL-encoded text, and ü is not
// ASCII, so signing in also tests the escaping.
constexpr const char *Email = "a+b@c", *Password = "ü &x=%1";

using UploadWizard = WizardUser;

TEST_F(UploadWizard, CollectsItsFieldsAndMakesTheFilm)
{
    editor.Add(TestClip{.seconds = 1}, editor.PathOf("film.mp4"));
    Open(true);
    Press(IDC_KIND_UPLOAD);
    Press(IDC_WIZARD_NEXT);
    for (const auto& [id, text] : {std::pair(IDC_UPLOAD_ACCOUNT, "me"),
                                   {IDC_UPLOAD_PASSWORD, "secret"},
                                   {IDC_UPLOAD_CATEGORY, "School"},
                                   {IDC_UPLOAD_TITLE, "Tour"},
                                   {IDC_UPLOAD_DESCRIPTION, "A short one"},
                                   {IDC_UPLOAD_TAGS, "a, b"}})
        Type(id, text);
    Press(IDC_UPLOAD_PERSONAL);
    // A password character other than 0 means that the box hides what is typed.
    EXPECT_NE(SendMessageW(Control(IDC_UPLOAD_PASSWORD), EM_GETPASSWORDCHAR, 0, 0), 0);
    LookAt(*wizard, IDC_UPLOAD_TITLE, "wizard-upload");
    Press(IDC_WIZARD_NEXT);
    const ExportSettings chosen = wizard->Settings();
    EXPECT_THAT((CStringArray{chosen.uploadAccount, chosen.uploadPassword, chosen.uploadCategory,
                              chosen.uploadTitle, chosen.uploadDescription, chosen.uploadTags}),
                testing::ElementsAre("me", "secret", "School", "Tour", "A short one", "a, b"));
    EXPECT_TRUE(chosen.uploadPersonal && !chosen.shareTwitter && !chosen.shareFacebook);
    Press(IDC_START_PRODUCTION);
    ASSERT_TRUE(WaitUntil([&] { return HasEnded(); }));
    EXPECT_EQ(ProbeText(chosen.outputPath, "v", "stream=codec_name"), "flv1");
    // Read after the production, when the settings have been through the whole wizard.
    EXPECT_THAT(ReadTextFile(Places().LogConfigPath()), Not(HasSubstr("secret")));
}

TEST(UploadClient, SignsInAndAsksOverHttps)
{
    const TestEditor editor;
    // Two servers, so that requests for signing in and requests with data can be told apart.
    const WebServer accounts(WebServer::Secure), data(WebServer::Secure);
    const CString entry = editor.folder.path + "\\entry.xml";
    EXPECT_TRUE(WriteTextToFile(entry, "<entry>Tür</entry>"));
    EXPECT_FALSE(VideoUploadClient().Upload(entry, Email, Password)) << "no service is built in";
    const UploadService shipped = UploadService::FromSettings();
    EXPECT_TRUE(shipped.client.size() == 39 && shipped.key.size() == 98) << shipped.client << shipped.key;
    // The settings are written before the client below is created, and after the check that
    // uploading fails without them.
    WriteProfileStrings(
        Places().LogConfigPath(), "Upload",
        {{"AccountHost", accounts.host}, {"DataHost", data.host}, {"Client", "tests"}, {"Key", "k1"}});

    VideoUploadClient client;
    EXPECT_FALSE(client.Upload(entry, Email, "wrong")); // the error message also contains the word "Auth"
    EXPECT_FALSE(client.Upload(entry, "moved", Password));
    // Neither failed sign-in may lead to a request to the data server.
    EXPECT_EQ(data.Requests(), "");
    EXPECT_TRUE(client.Upload(entry, Email, Password));
    EXPECT_FALSE(client.RequestUploadToken(entry)) << "signed out";
    EXPECT_THAT(accounts.Requests(),
                AllOf(HasSubstr("/accounts/ClientLogin\n"), Not(HasSubstr("/elsewhere"))));
    // The data server gets the client name, the key and the entry in unchanged UTF-8, but no
    // password field.
    EXPECT_THAT(data.Requests(),
                AllOf(HasSubstr("X-GData-Client: tests\n"), HasSubstr("X-GData-Key: key=k1\n"),
                      HasSubstr("\n<entry>Tür</entry>\n"), Not(HasSubstr("Passwd"))));
}

TEST(UploadClient, SendsNoPasswordWithoutHttpsOrAValidCertificate)
{
    for (const WebServer::Kind kind : {WebServer::Plain, WebServer::UntrustedCertificate}) {
        const WebServer server(kind);
        // The bare host and the explicit http address are both tried, so each server sees two
        // attempts.
        for (const CString& host : {server.host, "http://" + server.host})
            EXPECT_FALSE(VideoUploadClient({host}).Login(Email, Password));
        // Not even a request without the password may arrive.
        EXPECT_EQ(server.Requests(), "");
    }
}
