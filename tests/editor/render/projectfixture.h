// A project with test clips, and functions that export and play it.
#pragma once

#include <gtest/gtest.h>

#include <numeric>

#include "editor/effects/libraries.h"
#include "editor/places.h"
#include "editor/project/mediaimport.h"
#include "editor/project/timelineproject.h"
#include "editor/render/exportjob.h"
#include "media/engine/libraries.h"
#include "tests/support/folder.h"
#include "tests/support/testclip.h"
#include "tests/support/testrecording.h"

// Tests append sources to the timeline, then export through Produce, or through Result if they
// start the job themselves. Edits are only previewed, so project.Revert() brings back the empty
// tracks for another round.
struct ProjectFixture
{
    // The order has to match the tracks made in the constructor. Each video track is followed by
    // the audio track for its sound, on which Append relies.
    enum TrackIndex
    {
        Main,
        Sound,
        Overlay,
        Music
    };

    explicit ProjectFixture(int width = 320, int height = 240, float rate = 25)
    {
        // The folders have to be set first, as the next line takes the program folder from them.
        Places().SetFolders(NamedFolder(L"APP_FOLDER"), writable.path);
        InitFFmpegLibraries(Places().programFolder);
        // This is a real change and not a preview, so the tracks and the format survive Revert.
        project.Change([&](ProjectContent& content) {
            content.sequence = Sequence::WithTracks(
                {TrackType::Video, TrackType::Audio, TrackType::Video, TrackType::Audio});
            content.sequence.videoFormat = {.width = width, .height = height, .frameRate = rate};
        });
    }

    static const DrawingLibraries& Libraries()
    {
        // Loaded at the first call and then shared by all fixtures of the process, so only one
        // test pays for it.
        static const DrawingLibraries& loaded = []() -> auto&
        {
            static DrawingLibraries libraries;
            libraries.Load(NamedFolder(L"APP_FOLDER"));
            return libraries;
        }
        ();
        return loaded;
    }

    // Writes a TestClip or a TestRecording and returns its items.
    template<class Clip>
    std::vector<TimelineItem> Source(const char* name, const Clip& clip)
    {
        EXPECT_TRUE(clip.Write(SourcePath(name))) << name;
        return BuildItemsFromMedia(SourcePath(name));
    }
    CString SourcePath(const char* name) const { return writable.path + "\\" + name; }
    CString OutputPath(const char* name) const { return output.path + "\\" + name; }

    // Adds a part of the source at the end of the track and of the following audio track, or at `atMs`.
    void Append(const std::vector<TimelineItem>& source, int64_t fromMs, int64_t toMs, int64_t atMs = -1,
                int track = Main)
    {
        // The track has to be Main or Overlay, as the one after it is used too. For Music that
        // would be beyond the last track.
        project.Preview([&](ProjectContent& content) {
            std::vector<Track>& tracks = content.sequence.tracks;
            // Takes the later end of both tracks, so picture and sound stay together. If the video
            // ends at 2000 ms and the audio at 1960, both new items start at 2000. It's set once
            // before the loop, so the first item doesn't push back the second.
            if (atMs < 0) atMs = std::max(tracks[track].GetTrackLength(), tracks[track + 1].GetTrackLength());
            for (const TimelineItem& whole : source) {
                TimelineItem part = whole.Part(fromMs, toMs);
                // One source can be appended many times, so the parts don't keep its identity.
                part.identity = {};
                part.startMs = atMs;
                // The comparison adds 1 for audio, which puts the item on the following track.
                tracks[track + (part.itemKind == ItemKind::Audio)].items.push_back(part);
            }
        });
    }
    void EditItem(int track, int index, const std::function<void(TimelineItem&)>& edit)
    {
        project.Preview([&](ProjectContent& content) { edit(content.sequence.tracks[track].items[index]); });
    }

    // A job that didn't start has nothing to wait for. Its stored result already tells why.
    ExportResult Result(bool started) { return started ? job.Wait() : job.Result(); }
    // Expects that the export succeeds. Returns the path of the film.
    CString Produce(const char* name, ExportSettings settings = {})
    {
        // Replaces any path in the given settings, so callers only choose the name.
        settings.outputPath = OutputPath(name);
        const ExportResult result = Result(job.Run(settings));
        EXPECT_EQ(result.outcome, ExportResult::Done) << name;
        EXPECT_EQ(result.message, "") << name;
        return settings.outputPath;
    }

    // The order matters: the job refers to the project and is destroyed before it, and the folders
    // go last.
    TestFolder writable, output;
    TimelineProject project;
    ExportJob job{project, Libraries()};
};

// Returns the numbers of several ranges. The second value of each range isn't included.
inline std::vector<int> Numbers(std::initializer_list<std::pair<int, int>> runs)
{
    std::vector<int> numbers;
    for (const auto& [first, end] : runs)
        for (int number = first; number < end; ++number) numbers.push_back(number);
    return numbers;
}

inline void ExpectClicks(const std::vector<double>& heard, const std::vector<double>& expected,
                         double toleranceMs = 5)
{
    // Ends only this function, not the calling test, and keeps the loop from reading beyond the
    // expected clicks.
    ASSERT_EQ(heard.size(), expected.size()) << testing::PrintToString(heard);
    for (size_t i = 0; i < heard.size(); ++i)
        EXPECT_NEAR(heard[i], expected[i], toleranceMs) << "click " << i;
}
