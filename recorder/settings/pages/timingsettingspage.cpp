#include "recorder/settings/pages/timingsettingspage.h"

#include <ctime>

#include "recorder/settings/resource.h"

namespace {

constexpr int Pickers[] = {IDC_FROM_DATE, IDC_FROM_TIME, IDC_TO_DATE, IDC_TO_TIME};

SYSTEMTIME LocalTimeOf(std::time_t seconds)
{
    std::tm local{};
    localtime_s(&local, &seconds);
    return {WORD(local.tm_year + 1900), WORD(local.tm_mon + 1), WORD(local.tm_wday), WORD(local.tm_mday),
            WORD(local.tm_hour),        WORD(local.tm_min),     WORD(local.tm_sec)};
}

std::time_t SecondsOf(const SYSTEMTIME& time)
{
    std::tm local{time.wSecond, time.wMinute, time.wHour, time.wDay, time.wMonth - 1, time.wYear - 1900};
    local.tm_isdst = -1;
    return std::mktime(&local);
}

} // namespace

TimingSettingsPage::TimingSettingsPage(RecorderSettings& settings)
    : SettingsPageBase(IDD_TIMING_PAGE, settings)
{
    for (size_t i = 0; i < pickers.size(); ++i) Control(Pickers[i], pickers[i]);
    Field(IDC_TIMER_AT_START, &startWithProgram);
    Field(IDC_TIMER_SHUT_DOWN, &shutDown);
}

SettingsSection TimingSettingsPage::Section()
{
    return {"TimingRecord",
            {{"qishiriqi", &times[0]},                        // start date
             {"qishishijian", &times[1]},                     // start time
             {"zhongzhiriqi", &times[2]},                     // end date
             {"zhongzhishijian", &times[3]},                  // end time
             {"ruanjianyunxinghouzidong", &startWithProgram}, // automatically after the start of the program
             {"dingshiluxiangjieshu", &shutDown}}};           // when the timed recording ends
}

void TimingSettingsPage::LoadSettings()
{
    Section().Read(settings.iniPath);
    for (size_t i = 0; i < pickers.size(); ++i)
        pickers[i].SetTime(LocalTimeOf(times[i] ? uint32_t(times[i]) : std::time(nullptr)));
}

bool TimingSettingsPage::SaveSettings()
{
    for (size_t i = 0; i < pickers.size(); ++i) times[i] = int(SecondsOf(pickers[i].Time()));
    return Section().Write(settings.iniPath);
}
