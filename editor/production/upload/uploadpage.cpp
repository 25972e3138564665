#include "editor/production/upload/uploadpage.h"

#include "common/text/numbers.h"
#include "editor/places.h"
#include "editor/production/upload/resource.h"

UploadPage::UploadPage() : OutputPage(IDD_UPLOAD)
{
    Field(IDC_UPLOAD_ACCOUNT, &chosen.uploadAccount);
    Field(IDC_UPLOAD_PASSWORD, &chosen.uploadPassword);
    Field(IDC_UPLOAD_CATEGORY, &chosen.uploadCategory);
    Field(IDC_UPLOAD_TITLE, &chosen.uploadTitle);
    Field(IDC_UPLOAD_DESCRIPTION, &chosen.uploadDescription);
    Field(IDC_UPLOAD_TAGS, &chosen.uploadTags);
    Field(IDC_UPLOAD_PERSONAL, &chosen.uploadPersonal);
    Field(IDC_SHARE_TWITTER, &chosen.shareTwitter);
    Field(IDC_SHARE_FACEBOOK, &chosen.shareFacebook);
}

bool UploadPage::Collect(ExportSettings& settings)
{
    UpdateData(true);
    settings = chosen;
    settings.outputPath = Places().TempFolder() + "\\" + NewGuidString() + ".flv";
    return true;
}
