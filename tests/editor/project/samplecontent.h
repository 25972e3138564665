// Content for the tests of the project and the timeline. Nothing here needs Windows.
#pragma once

#include <ostream>

#include "editor/effects/frames/effectid.h"
#include "editor/project/content/projectcontent.h"

// Builds a clip that uses its whole source, because the source range equals the length. Only the
// record of its own kind is filled: a video gets its picture size and rate, a sound its format. A
// picture gets neither, so a test that needs its size must set that itself.
inline TimelineItem Clip(ItemKind kind, int64_t startMs, int64_t lengthMs,
                         CString path = "C:\\Films\\Tour.mp4")
{
    TimelineItem item{.itemKind = kind,
                      .sourcePath = std::move(path),
                      .startMs = startMs,
                      .lengthMs = lengthMs,
                      .sourceRangeMs = lengthMs};
    if (kind == ItemKind::Video)
        item.videoInfo = {.width = 320, .height = 240, .frameRate = 25, .isMirrored = 1};
    if (kind == ItemKind::Audio)
        item.audioInfo = {.sampleRate = 48000, .bits = 8, .channels = 1, .streamIndex = 1};
    return item;
}

using Spans = std::vector<TimeSpan>;

// Makes an audio track for sounds and a video track for any other kind, so pictures lie on a video
// track, too. The spans hold ends and not lengths: {1000, 3000} becomes a clip that starts at 1000
// and is 2000 long.
inline Track TrackOf(ItemKind kind, const Spans& spans)
{
    Track track{.trackType = kind == ItemKind::Audio ? TrackType::Audio : TrackType::Video};
    for (const auto& [start, end] : spans) track.items.push_back(Clip(kind, start, end - start));
    return track;
}

// Reads a track back in the form that TrackOf takes, in the order of the items, so that a test can
// compare an edited track with a plain list of times.
inline Spans SpansOf(const Track& track)
{
    Spans spans;
    for (const TimelineItem& item : track.items) spans.push_back({item.startMs, item.EndMs()});
    return spans;
}

// GoogleTest finds this function by argument-dependent lookup, so it must stay in the namespace of
// TimeSpan. Without it, a failed comparison of Spans would print raw bytes instead of 1000-3000.
inline void PrintTo(const TimeSpan& span, std::ostream* out)
{
    *out << span.startMs << "-" << span.endMs;
}

// Returns content with a record of every kind. Most fields don't have their default value. The tracks are
// video, audio, text, callout, cursor, survey and a second video track.
inline ProjectContent SampleContent()
{
    using enum TrackType;
    // Tests address the tracks by these positions, such as 0 for the main video, 2 for the text
    // and 6 for the second video track. A new type therefore belongs at the end.
    ProjectContent content{Sequence::WithTracks({Video, Audio, Text, Callout, Cursor, Survey, Video})};
    content.sequence.sizeIsChosen = true;
    std::vector<Track>& tracks = content.sequence.tracks;
    // The three clips touch and fill the track from 0 to 70000. The second sound below ends at
    // 40000 + 45000 = 85000, so the sound track outlasts the pictures.
    tracks[0].items = {Clip(ItemKind::Video, 0, 30000, "C:\\Filme\\Größe 录像.wqz"),
                       Clip(ItemKind::Video, 30000, 25000),
                       Clip(ItemKind::Picture, 55000, 15000, "C:\\Films\\Title.png")};
    tracks[0].items[0].fromRecording = true;
    // The first number doesn't fit into 32 bits, and the second has the highest of its 32 bits
    // set. A file format that cuts off or sign-extends either of them fails the comparison after
    // loading.
    tracks[0].items[0].sourceMark = {5'000'000'000, 0xFEDCBA98};
    tracks[0].items[0].itemTransition = {"Wipe", 3, 4000};
    tracks[0].items[1].trimInMs = 1234;
    tracks[0].items[1].hiddenStartMs = 12;
    tracks[0].items[1].hiddenEndMs = 34;
    tracks[1].items = {Clip(ItemKind::Audio, 0, 30000),
                       Clip(ItemKind::Audio, 40000, 45000, "C:\\Music\\Theme.mp3")};
    for (TimelineItem& sound : tracks[1].items) sound.audioInfo.isMusic = 1;
    tracks[1].items[1].audioLevels = {80, 120, 50, 150};
    tracks[1].items[1].pictureOffsetMs = 500;
    tracks[1].items[1].fadeInBeforeMs = 300;
    tracks[1].items[1].fadeOutAfterMs = 700;
    // A structured binding must name all members, so a new member of Track stops this line from
    // compiling until somebody adds it here. The names are references into tracks[6], and
    // assigning to them changes the content.
    auto& [id, type, name, locked, items, effects] = tracks[6]; // Give new members a value here, too.
    id = "0123456789ABCDEF0123456789ABCDEF";
    locked = true;
    TimelineItem& overlay = items.emplace_back(Clip(ItemKind::Video, 10000, 20000));
    // No number occurs twice in this line, so a format that swaps two of the fields is noticed,
    // too.
    overlay.pictureProps = {10, 90, 2, -20, 30, -40, 50, {5, 6, 70, 80}, {20, 21, 60, 61}};
    overlay.motionOffsetMs = 1500;
    overlay.pictureSettings = {.motionName = "pass-by",
                               .mask{"oval", {1, 2, 90, 80}},
                               .keyLevel = 9,
                               .shadow{.distance = 6, .blur = 4},
                               .border{.distance = 4, .color = 0xFF},
                               .quarterTurns = 1};

    tracks[0].effectSet = {"6F9619FF-8B86-D011-B42D-00C04FC964FF",
                           {{36000, 12000, 100, 200, "Closer", {1, 2, 50, 60}, EffectId::Zoom, "Zoom"},
                            {60000, 5000, 0, 0, "", {}, EffectId::PictureParticles, "Particles"}}};
    // This loop replaces the whole parameters of each entry. The picture path of the second effect
    // must therefore be set after it, or it would be lost.
    for (EffectEntry& effect : tracks[0].effectSet.entries)
        effect.params = DefaultEffectParams(effect.effectId);
    // Start and length give 36000 to 48000. These edges lie 100 ms before and 200 ms after that,
    // so they can't be recalculated from the other two fields.
    tracks[0].effectSet.entries[0].exactEdges = {35900, 48200};
    tracks[0].effectSet.entries[0].chosenArea = {{10, 20}, {30, -5}, {5, 30}};
    tracks[0].effectSet.entries[1].params.picturePath = "C:\\Films\\Flake.png";
    content.markers = {{15000, "Marker1", "Say more here"}, {48000, "Kapitel Ü", ""}};
    // The last caption starts at -1 and still stands behind the others, so the list isn't simply
    // sorted by its numbers.
    content.captions = {{2000, 16000, {.text = "Welcome to the tour\r\nof the editor"}},
                        {22000,
                         14000,
                         {.text = "字幕",
                          .font{{.height = -30, .weight = 700, .italic = 1, .charSet = 1}, "Arial"},
                          .outlineWidth = 2,
                          .outlineColor = 0x800000,
                          .textColor = 0x123456,
                          .transparency = 30,
                          .backColor = 0x808000,
                          .align = 4,
                          .motionName = "zoom-in"},
                         500,
                         1500,
                         {-1, 36000}},
                        {-1, 4000, {.text = "Not timed yet"}}};
    // The values have no names and follow the order of the struct's members. Whoever inserts a
    // member there must insert its value at the same place here.
    content.callouts = {{12000,
                         20000,
                         "Arrow",
                         "8E9DD123_5DE4_4116_B854_BF0950FD0026",
                         "Click here",
                         {{-18}, "Arial"},
                         0x0000FF,
                         {.borderWidth = 3, .rotation = 45},
                         "C:\\Films\\Logo.png",
                         {1, 2, 30, 40},
                         2,
                         "0123456789ABCDEF0123456789ABCDEF",
                         true,
                         true,
                         ClickAction::OpenLink,
                         "https://example.org",
                         {12000, -1},
                         {{1, 2}, {3, 4}, {5, 6}}}};
    // The first and the third effect have a picture and the second has none.
    // ACursorThatCannotBeReadLeavesTheOtherEffects damages the last picture in the file and
    // expects it to be that of the third effect.
    content.cursorEffects = {
        {.startMs = 5000, .cursorImage = PixelPicture{2, 1, {0xFF102030, 0x80FFFFFF}}, .decoration{3, 0xFF}},
        {.startMs = 45000},
        {.startMs = 65000, .cursorImage = PixelPicture{1, 1, {0xFF00FF00}}}};
    content.quizItems = {{.startMs = 52000, .name = "Check", .questions{{.text = "Why?", .answers{{"So"}}}}}};
    content.transitions = {{"Fade", 1, 1000}};
    content.furtherSequences = {Sequence::WithTracks({Audio})};
    return content;
}
