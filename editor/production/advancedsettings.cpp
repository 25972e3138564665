/*
 * Turns the comma-separated texts of a catalogue entry into lists with a selected item, and the
 * selected items back into export settings. The constructor finds defaults by comparing texts, so
 * rates and bitrates are first written the way the items show them. Fill reads the numbers back
 * with atoi and atof, which ignore a unit after the number. An empty encoder list leaves its
 * dependent lists empty, and Fill then switches off the pictures or the sound.
 */
#include "editor/production/advancedsettings.h"

#include "common/text/strings.h"
#include "common/text/textcase.h"

namespace {

// Encoders that have another name in FFmpeg.
constexpr std::pair<const char*, const char*> EncoderNames[]{
    {"h264", "libx264"}, {"mpeg1", "mpeg1video"}, {"mpeg2", "mpeg2video"},
    {"flv1", "flv"},     {"dv", "dvvideo"},       {"mp3", "libmp3lame"},
    {"wma", "wmav2"},    {"pcm", "pcm_s16le"},    {"amr", "libopencore_amrnb"}};

CString EncoderName(CString item)
{
    // The cast is needed because tolower is undefined for negative values, which a plain char can
    // have.
    for (char& letter : item) letter = char(tolower(uint8_t(letter)));
    for (const auto& [shown, name] : EncoderNames)
        if (item == shown) return name;
    // Names outside the table are only put in lower case. An empty name stays empty, which Fill
    // relies on.
    return item;
}

// Selects the first item that starts with `wanted`, or else the first of all.
AdvancedSettings::List MakeList(const CString& text, const CString& wanted)
{
    AdvancedSettings::List list;
    for (const CString& piece : SplitString(text, ","))
        if (const CString item = Trim(piece); !item.empty()) list.items.push_back(item);
    // Only the start must match, so "44100" would select "44100 Hz".
    const auto found = std::ranges::find_if(
        list.items, [&](const CString& item) { return FindIgnoringCase(item, Trim(wanted)) == 0; });
    if (found != list.items.end()) list.selected = int(found - list.items.begin());
    return list;
}

CString RateItem(const CString& thousandths)
{
    const int rate = atoi(thousandths.c_str());
    // For example, 25000 gives "25 fps" and 29970 gives "29.97 fps".
    return rate % 1000 ? Format("%.2f fps", rate / 1000.0) : Format("%d fps", rate / 1000);
}

CString BitrateItem(const CString& bitsPerSecond)
{
    // For example, 128000 gives "128 kbps".
    return Format("%d kbps", atoi(bitsPerSecond.c_str()) / 1000);
}

// Returns the first rate at which each picture of the project is shown equally long, or else the first of
// all. Higher ones than that may be too much for the device.
int FindEvenRate(const CStringArray& items, double projectRate)
{
    // The first item is the upper limit. If it has no number, such as "Original", it stays
    // selected.
    const double highest = items.empty() ? 0 : atof(items.front().c_str());
    if (highest <= 0 || projectRate <= 0) return 0;
    int found = 0;
    double leastUneven = 0.005; // such as 24 for 23.976
    for (size_t i = 0; i < items.size(); ++i) {
        const double rate = atof(items[i].c_str());
        if (rate <= 0 || rate > highest) continue;
        // For a project with 25 fps, a rate of 30 gives the factor 1.2 and is uneven by 0.2, while
        // 50 gives exactly 2. The quotient is always at least 1, so slower rates are judged in the
        // same way.
        const double factor = std::max(rate, projectRate) / std::min(rate, projectRate),
                     uneven = std::abs(factor - std::round(factor));
        // With equal unevenness the earlier item wins: for 30 fps, "60,30" selects 60.
        if (uneven >= leastUneven) continue;
        leastUneven = uneven;
        found = int(i);
    }
    return found;
}

} // namespace

AdvancedSettings::AdvancedSettings(const FormatInfo& entry, double projectRate)
    : options(SplitAnyOfToList(entry.Options, " ", true))
{
    // Repeated spaces would otherwise leave empty options.
    std::erase(options, "");
    lists[VideoEncoder] = MakeList(entry.VideoEnclist, entry.EncVideoEncoder);
    if (!lists[VideoEncoder].items.empty()) {
        lists[FrameRate] = MakeList(entry.FrameRate, RateItem(entry.EncFrameRate));
        if (entry.EncFrameRate.empty())
            lists[FrameRate].selected = FindEvenRate(lists[FrameRate].items, projectRate);
        lists[Resolution] = MakeList(entry.Resolution, "");
        lists[VideoBitrate] = MakeList(entry.VideoBitrate, BitrateItem(entry.EncVideoBitrate));
    }
    lists[AudioEncoder] = MakeList(entry.AudioEnclist, entry.EncAudioEncoder);
    if (!lists[AudioEncoder].items.empty()) {
        lists[SampleRate] = MakeList(entry.SampleRate, entry.EncSampleRate);
        lists[Channels] = MakeList(entry.Channel, entry.EncChannels);
        lists[AudioBitrate] = MakeList(entry.AudioBitrate, BitrateItem(entry.EncAudioBitrate));
    }
}

void AdvancedSettings::Fill(ExportSettings& settings) const
{
    const auto number = [this](ListIndex list) { return atoi(lists[list].Chosen().c_str()); };
    // More than two channels are reduced to two, while 0 stays 0.
    settings.SetPicturesAndSound(atof(lists[FrameRate].Chosen().c_str()),
                                 ParseResolution(lists[Resolution].Chosen()), number(SampleRate),
                                 std::min(number(Channels), 2));
    settings.videoEncoder = EncoderName(lists[VideoEncoder].Chosen());
    settings.noVideo = settings.videoEncoder.empty();
    settings.videoBitrate = number(VideoBitrate);
    settings.audioEncoder = EncoderName(lists[AudioEncoder].Chosen());
    settings.noAudio = settings.audioEncoder.empty();
    settings.audioBitrate = number(AudioBitrate);
    settings.options = options;
}

CSize ParseResolution(const CString& text)
{
    // For "1280*720", the height is read from just after the star. "1280" alone gives a height of
    // 0.
    const size_t star = text.find_first_of("*xX");
    return {atoi(text.c_str()), star == CString::npos ? 0 : atoi(text.c_str() + star + 1)};
}
