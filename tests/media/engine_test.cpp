// Tests the other functions of the engine: stopping, pausing, progress, parallel jobs, and pictures from the
// caller.
#include <gtest/gtest.h>

#include <windows.h>
#include <mmsystem.h>

#include <algorithm>
#include <cstring>
#include <iostream>
#include <sstream>
#include <thread>

#include "framework/file.h"
#include "framework/wide.h"
#include "media/engine/ffmpeg.h"
#include "spare/media/engine/decodedsound.h"
#include "spare/media/engine/framedefaults.h"
#include "spare/media/engine/transcodepart.h"
#include "spare/media/engine/transcodesteprawaudio.h"
#include "spare/media/engine/transcodewithkeyboard.h"
#include "tests/media/films.h"
#include "tests/support/media.h"

namespace {

// Each test gets its own folder and engine from the base class, so the target does not exist until
// the test creates it, while the two sample films are shared by the suite. The base class is
// constructed first, so the folder's path is ready when the target's name is built.
class Engine : public FilmTest
{
protected:
    const CString target = folder.path + "\\target.mp4";
};

TEST_F(Engine, CompletesAStoppedJob)
{
    // This input has no end.
    const CStringArray endless{"-f", "lavfi", "-i", "testsrc2=s=160x120:r=25", target};
    // Times are in microseconds, so the job runs for about 2 seconds of output. The assignment
    // happens at each report, which means that it also writes false while the job is still short.
    engine.progressCallback = [&](int64_t done, int64_t) { engine.stopRequested = done > 2e6; };
    EXPECT_EQ(0, engine.Main(endless)) << engine.Message();
    EXPECT_NEAR(2, ProbeNumber(target, "", "format=duration"), 0.2);
    // The callback must go before the next job. Its first report would be below 2 seconds and
    // would set the stop request back to false, which is the value that the next check depends on.
    engine.progressCallback = {};

    // The stop was requested before this job started, and it still applies.
    EXPECT_EQ(0, engine.Main({"-y", "-i", films->film, target})) << engine.Message();
    // A job that is stopped from the outset still succeeds and creates its file, but the file has
    // no streams to describe.
    EXPECT_TRUE(ReadWholeFile(target));
    EXPECT_EQ("", Describe(target));
    engine.stopRequested = false;
    EXPECT_EQ(0, engine.Main({"-y", "-i", films->film, target})) << engine.Message();
    EXPECT_EQ("h264 320x240 50, aac 44100 2", Describe(target));
}

TEST_F(Engine, CompletesAJobThatAKeyStops)
{
    StepProgress reached;
    CStringArray ends;
    TranscodeCallbacks callbacks{.onStep = [&](const StepProgress& progress) { reached = progress; },
                                 .onEnd =
                                     [&](bool hasFailed, const CString& message) {
                                         ends.push_back((hasFailed ? "failed: " : "ended: ") + message);
                                     }};
    // Of these keys, only the last one stops the job. The line after "c" makes all further pictures grey.
    const CString keys = "+-shceq -1 contrast 0\nsD?d0\nq";
    size_t pressed = 0;
    // -1 means that no key is pressed. The keys start after 2 seconds of output, and at() throws
    // if the job asks for another one after the final "q".
    callbacks.readKey = [&]() -> int { return reached.position < 2'000'000 ? -1 : keys.at(pressed++); };
    // This input has no end.
    ConversionJob stopped(
        {"-f", "lavfi", "-i", "testsrc2=s=160x120:r=25", "-vf", "eq", "-c:v", "mpeg4", target}, {});
    TranscodeWithKeyboard(stopped, callbacks);
    EXPECT_EQ(keys.size(), pressed);
    const double seconds = ProbeNumber(target, "", "format=duration");
    // The job reads about one key per picture. The 29 keys therefore take 29 / 25 = 1.16 seconds,
    // and the film should last about 3.16 seconds.
    EXPECT_NEAR(2 + double(keys.size()) / 25, seconds, 0.3);
    EXPECT_NEAR(seconds, double(reached.position) / 1e6, 0.2);
    EXPECT_NEAR(25, reached.framesPerSecond, 1);
    EXPECT_GT(reached.quality, 0);
    EXPECT_NEAR(double(reached.videoBytes) * 8 / 1000 / seconds, reached.videoKbits, reached.videoKbits / 10);
    // The length of an endless input is unknown and is reported as 0. A stop by key does not call
    // onEnd either, so the list of ends stays empty.
    EXPECT_EQ(0, reached.total);
    EXPECT_EQ(CStringArray(), ends);
    const CString last = folder.path + "\\last.raw";
    // Only a picture from the last tenth of a second is decoded, long after the contrast was
    // changed. As 8-bit grey it has one byte per pixel, 160 * 120 = 19200 in all.
    EXPECT_EQ(0, RunFFmpeg("-sseof -0.1 -i \"" + target + "\" -frames:v 1 -pix_fmt gray -f rawvideo \"" +
                           last + "\""));
    const CString pixels = ReadWholeFile(last).value_or("");
    ASSERT_EQ(size_t(160 * 120), pixels.size());
    // The bytes are compared as unsigned values, because a signed char would sort the bright
    // pixels above 127 below the dark ones. With a contrast of 0 all pixels are alike, except for
    // small coding errors.
    const auto [darkest, lightest] =
        std::ranges::minmax_element(pixels, {}, [](char c) { return uint8_t(c); });
    EXPECT_NEAR(uint8_t(*darkest), uint8_t(*lightest), 8);

    // Without a key the job runs to its end. Now the total is known, about 2,000,000 microseconds,
    // and onEnd is called exactly once.
    ConversionJob untouched({"-y", "-i", films->film, target}, {});
    callbacks.readKey = [] { return -1; };
    TranscodeWithKeyboard(untouched, callbacks);
    EXPECT_EQ("h264 320x240 50, aac 44100 2", Describe(target));
    EXPECT_NEAR(double(reached.total), ProbeNumber(films->film, "", "format=duration") * 1e6, 1e5);
    EXPECT_EQ(CStringArray{"ended: End of file"}, ends);
    // With -nostdin the job must not ask for keys. If it did, the constant "q" would stop it
    // before all 10 pictures are written.
    ConversionJob deaf({"-y", "-nostdin", "-i", films->clip, target}, {});
    TranscodeWithKeyboard(deaf, {.readKey = [] { return 'q'; }});
    EXPECT_EQ("h264 160x120 10, aac 22050 1", Describe(target));
}

TEST_F(Engine, AsksOnTheConsoleBeforeItReplacesAFile)
{
    ASSERT_TRUE(ReplaceWholeFile(target, "old"));
    const CString exists = "File '" + target + "' already exists. Exiting.";
    // Only the first typed line counts: "\ny\n" is a refusal because its first line is empty, and
    // so is the end of the input. With both -y and -n the file may be replaced, and with -n or
    // -nostdin nobody is asked, so the "y" has no effect.
    const struct
    {
        CStringArray options;
        const char* answer;
        CString fault;
    } cases[]{{{}, "Yes\n", ""},
              {{}, "\ny\n", "Not overwriting - exiting"},
              {{}, "", "Not overwriting - exiting"},
              {{"-y", "-n"}, "y\n", ""},
              {{"-n"}, "y\n", exists},
              {{"-nostdin"}, "y\n", exists}};
    for (const auto& [options, answer, fault] : cases) {
        CStringArray arguments = options;
        arguments.insert(arguments.end(), {"-i", films->clip, target});
        std::istringstream typed(answer);
        // The question reads from std::cin, so its buffer is exchanged for the prepared answer. It
        // has to be put back before the string stream is destroyed at the end of the round.
        std::streambuf* const before = std::cin.rdbuf(typed.rdbuf());
        CString message;
        try {
            // The question is asked in the constructor, which throws if the answer is a refusal.
            // The job is never opened, so even an accepted answer leaves the old content in place.
            ConversionJob(arguments, {}, AskOverwrite);
        } catch (const JobError& error) {
            message = error.message;
        }
        std::cin.rdbuf(before); // also clears the end of the input
        EXPECT_EQ(fault, message) << answer;
    }
    EXPECT_EQ("old", ReadWholeFile(target));
}

TEST_F(Engine, StoresTheSoundAsRawSamples)
{
    const CString raw = folder.path + "\\sound.raw", expected = folder.path + "\\expected.raw";
    ConversionJob job({"-i", films->film, target}, {});
    job.Open();
    const FramePtr newest = NewFrame();
    {
        // The inner block closes the raw file before it is read for the comparison. Each step
        // advances the whole job, so the film is converted as well, and the loop ends when a step
        // returns false.
        const FilePtr file = OpenForWriting(raw);
        while (TranscodeStepRawAudio(job, *newest, file.get())) {
        }
    }
    job.Finish(false);
    EXPECT_EQ(44100, newest->sample_rate);
    EXPECT_EQ("50", ProbeText(target, "v", "stream=nb_frames"));
    ASSERT_EQ(0, RunFFmpeg("-i \"" + films->film + "\" -f f32le \"" + expected + "\""));
    EXPECT_TRUE(ReadWholeFile(raw) == ReadWholeFile(expected));
}

TEST_F(Engine, ReadsTheSoundFrameByFrame)
{
    // The decoder delivers one channel after the other.
    const CString film = folder.path + "\\tones.mkv", raw = folder.path + "\\tones.raw";
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i aevalsrc=0.3*sin(900*t)|0.5*sin(500*t):d=1:s=22050 -c:a aac \"" +
                           film + "\""));
    ASSERT_EQ(0, RunFFmpeg("-i \"" + film + "\" -f f32le \"" + raw + "\""));
    MediaInput input;
    DecodedSound sound;
    // Errors are negative numbers, so a value below 0 is expected both before a file is open and
    // for stream 1, which this film with its single sound stream does not have.
    EXPECT_GT(0, ReadDecodedSound(input, 0, sound));
    ASSERT_EQ(0, input.Open(film));
    EXPECT_GT(0, ReadDecodedSound(input, 1, sound));
    CString samples;
    int result = 0;
    // The loop puts the channels side by side, as in the raw file of FFmpeg. Sample i of a channel
    // starts at byte 4 * (channel * sampleCount + i): with 1024 samples, sample 2 of channel 1 is
    // at 4 * 1026 = 4104.
    while ((result = ReadDecodedSound(input, 0, sound)) == 0)
        for (int i = 0; i < sound.sampleCount; ++i)
            for (int channel = 0; channel < sound.channels; ++channel)
                samples.append(reinterpret_cast<const char*>(sound.samples.data()) +
                                   4 * (channel * sound.sampleCount + i),
                               4);
    EXPECT_EQ(AVERROR_EOF, result);
    EXPECT_EQ(AV_SAMPLE_FMT_FLTP, sound.format);
    EXPECT_EQ(std::pair(22050, 2), std::pair(sound.sampleRate, sound.channels));
    EXPECT_TRUE(samples == ReadWholeFile(raw));
}

TEST_F(Engine, ConvertsOnlyTheBeginning)
{
    ConversionJob job({"-i", films->film, target}, {});
    const TranscodedPart part = TranscodePart(job, 800);
    EXPECT_EQ(target, part.name);
    EXPECT_NEAR(800, part.milliseconds, 40);
    // At 44100 Hz a millisecond has 44.1 samples per channel, and the two channels take 4 bytes
    // together. For 800 ms this gives 800 * 441 / 10 = 35280, times 4 = 141120 bytes. The
    // multiplication comes first, because 441 / 10 would be cut to 44.
    EXPECT_EQ(part.milliseconds * 441 / 10 * 4, part.soundBytes);
    // 0.8 seconds at 25 pictures per second are 20 pictures.
    EXPECT_EQ("20", ProbeText(target, "v", "stream=nb_frames"));
    ConversionJob whole({"-y", "-i", films->film, target}, {});
    // A limit beyond the end of the film is no error, and the result reports the real length.
    EXPECT_NEAR(2000, TranscodePart(whole, 60'000).milliseconds, 40);
}

TEST_F(Engine, PreparesFramesOfACaller)
{
    ConversionJob job({"-i", films->film, target}, {});
    const FramePtr picture = NewFrame(), samples = NewFrame();
    ASSERT_TRUE(FillFrameDefaults(job, AVMEDIA_TYPE_VIDEO, *picture));
    ASSERT_TRUE(FillFrameDefaults(job, AVMEDIA_TYPE_AUDIO, *samples));
    EXPECT_FALSE(FillFrameDefaults(job, AVMEDIA_TYPE_SUBTITLE, *samples));
    EXPECT_EQ(std::tuple(320, 240, int(AV_PIX_FMT_YUV420P)),
              std::tuple(picture->width, picture->height, picture->format));
    EXPECT_EQ(std::tuple(1024, 44100, 2),
              std::tuple(samples->nb_samples, samples->sample_rate, samples->ch_layout.nb_channels));

    // The buffer can be allocated only now, because its size follows from the width, height and
    // format that FillFrameDefaults has set.
    ASSERT_EQ(0, av_frame_get_buffer(picture.get(), 0));
    const int grey[]{100, 128, 128};
    // In YUV 4:2:0 the two colour planes have half the height of the brightness plane, 120 instead
    // of 240 rows. The line size includes padding, so whole rows are filled.
    for (int plane = 0; plane < 3; ++plane)
        std::memset(picture->data[plane], grey[plane],
                    size_t(picture->linesize[plane]) * (plane ? picture->height / 2 : picture->height));
    const CString video = folder.path + "\\picture.m1v", raw = folder.path + "\\picture.raw";
    const std::vector<uint8_t> bytes = EncodeSinglePicture(*picture, 352, 25);
    ASSERT_TRUE(ReplaceWholeFile(video, {reinterpret_cast<const char*>(bytes.data()), bytes.size()}));
    ASSERT_EQ(0, RunFFmpeg("-i \"" + video + "\" -vf extractplanes=y -f rawvideo \"" + raw + "\""));
    const CString luma = ReadWholeFile(raw).value_or("");
    EXPECT_EQ(size_t(352 * 288), luma.size());
    // The middle byte is at 101376 / 2 = 50688, which is the first pixel of row 144. It must have
    // the grey of the picture, so there is no black border on the left.
    EXPECT_NEAR(100, uint8_t(luma[luma.size() / 2]), 3);
}

TEST_F(Engine, StopsInTheMiddleOfALongStill)
{
    // The file contains one picture that is shown for a day.
    const CString still = folder.path + "\\still.mkv";
    // 0.08 seconds at 25 pictures per second are two pictures, and setpts moves the second one to
    // 86400 seconds. The option vfr keeps this gap instead of filling it with copies.
    ASSERT_EQ(0, RunFFmpeg("-f lavfi -i color=s=160x120:r=25:d=0.08,setpts=N*86400/TB -vsync vfr " + still));
    // The stop comes from another thread while Main is working. The thread joins when the test
    // ends, before the engine that it refers to is destroyed.
    std::jthread user([&] {
        Sleep(500);
        engine.stopRequested = true;
    });
    EXPECT_EQ(0, engine.Main({"-i", still, target})) << engine.Message();
    EXPECT_LT(ProbeNumber(target, "", "format=duration"), 86400);
}

TEST_F(Engine, OmitsThePauseOfARecording)
{
    std::jthread user;
    engine.progressCallback = [&](int64_t done, int64_t) {
        engine.stopRequested = done >= 2e6;
        // A thread object stays joinable after its function has returned, so this condition allows
        // a single pause, at the first report from 1 second on.
        if (done < 1e6 || user.joinable()) return;
        engine.throttle = true;
        user = std::jthread([&] {
            Sleep(500);
            engine.throttle = false;
        });
    };
    // This input delivers sound in real time, like a device. Each sample contains its time.
    const CString sound = folder.path + "\\sound.raw";
    // A sample at time t has the value t / 100 of full scale. The 16-bit number for 1 second is
    // about 328, and deliveredAt turns it back: 328 * 100 / 32768 = 1.001 seconds.
    EXPECT_EQ(0, engine.Main({"-f", "lavfi", "-i", "aevalsrc=t/100:s=8000,arealtime", "-f", "s16le", sound}));
    const CString bytes = ReadWholeFile(sound).value();
    std::vector<int16_t> samples(bytes.size() / 2);
    std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
    const auto seconds = [](size_t count) { return double(count) / 8000; };
    const auto deliveredAt = [&](size_t sample) { return samples[sample] * 100 / 32768.0; };
    EXPECT_NEAR(2, seconds(samples.size()), 0.3);
    std::vector<size_t> pauses;
    // One step of a 16-bit sample stands for about 3 ms here, so rounding cannot cause a jump of
    // more than 20 ms. Such a jump marks sound that was delivered but left out of the recording.
    for (size_t i = 1; i < samples.size(); ++i)
        if (deliveredAt(i) - deliveredAt(i - 1) > 0.02) pauses.push_back(i);
    ASSERT_EQ(1u, pauses.size());
    EXPECT_NEAR(1, seconds(pauses[0]), 0.3);
    EXPECT_GT(deliveredAt(pauses[0]) - deliveredAt(pauses[0] - 1), 0.1);
}

TEST_F(Engine, RecordsFromASoundDevice)
{
    if (!waveInGetNumDevs()) GTEST_SKIP() << "no sound device";
    WAVEINCAPSW device{};
    waveInGetDevCapsW(0, &device, sizeof device);
    const CString sound = folder.path + "\\sound.mp3";
    // A device has no end, so -t 1 finishes the recording.
    EXPECT_EQ(0, engine.Main({"-y", "-f", "dshow", "-i", "audio=" + Narrow(device.szPname), "-t", "1", "-ac",
                              "1", "-ar", "22050", sound}))
        << engine.Message();
    EXPECT_EQ("mp3 22050 1", Describe(sound));
    EXPECT_NEAR(1, ProbeNumber(sound, "", "format=duration"), 0.1);
}

TEST_F(Engine, ReportsItsProgress)
{
    std::vector<int64_t> steps;
    int64_t total = 0;
    engine.progressCallback = [&](int64_t done, int64_t all) {
        steps.push_back(done);
        total = all;
    };
    EXPECT_EQ(0, engine.Main({"-i", films->film, "-ss", "0.5", target})) << engine.Message();
    EXPECT_TRUE(std::is_sorted(steps.begin(), steps.end()));
    EXPECT_GT(steps.size(), 50);
    // The option -ss skips 0.5 of the film's 2 seconds, so the total is that of the output and not
    // of the input.
    EXPECT_NEAR(1.5e6, double(total), 1e5);
    EXPECT_EQ(total, steps.back());
}

TEST_F(Engine, SeveralCanWorkAtTheSameTime)
{
    std::vector<std::jthread> threads;
    std::vector<CString> results(8);
    // Jobs with an even number fail and the others succeed, each with its own engine and width,
    // such as 48 for job 1. Each thread writes only its own element of the list, which never
    // changes its size, so no lock is needed.
    for (size_t i = 0; i < results.size(); ++i)
        threads.emplace_back([this, i, &result = results[i]] {
            ConversionEngine own;
            const CString file = folder.path + Format("\\%d.mp4", int(i));
            const CString size = Format("%dx%d", int(32 + 16 * i), 64);
            result = own.Main({"-i", i % 2 ? films->film : "missing", "-s", size, "-an", file}) < 0
                         ? own.Message()
                         : file;
        });
    // Destroying the threads joins them, so the results are complete before they are read.
    threads.clear();
    for (size_t i = 0; i < results.size(); ++i)
        EXPECT_EQ(i % 2 ? Format("h264 %dx64 50", int(32 + 16 * i)) : "", i % 2 ? Describe(results[i]) : "")
            << results[i];
    EXPECT_EQ("missing: No such file or directory", results[0]);
}

TEST_F(Engine, TakesPushedPicturesAndSound)
{
    // Push mode must replace an existing file without a question.
    ASSERT_TRUE(ReplaceWholeFile(target, "left over by a broken export"));
    ASSERT_EQ(0, engine.StartPushMode(films->film, target)) << engine.Message();
    const AVCodecContext* encoder = engine.PushEncoder(0);
    ASSERT_TRUE(encoder);
    EXPECT_EQ(320, encoder->width);
    EXPECT_EQ(AV_PIX_FMT_YUV420P, encoder->pix_fmt);
    // One buffer serves all three planes. The colour planes read only its first 160 * 120 bytes,
    // because their lines are 160 bytes long.
    std::vector<uint8_t> plane(320 * 240, 128);
    const uint8_t* planes[4] = {plane.data(), plane.data(), plane.data()};
    const int lineSizes[4] = {320, 160, 160};
    for (int i = 0; i < 7; ++i) {
        std::fill(plane.begin(), plane.end(), uint8_t(100 + i));
        ASSERT_EQ(0, engine.PushFrame(0, planes, lineSizes)) << engine.Message();
    }
    // AAC needs frames of 1024 samples. An incomplete frame waits for the next call.
    const std::vector<uint8_t> silence(1024 * 2 * sizeof(float) * 5 / 2);
    ASSERT_EQ(0, engine.PushFrame(1, silence.data(), silence.size())) << engine.Message();
    ASSERT_EQ(0, engine.PushFrame(1, silence.data(), silence.size())) << engine.Message();
    // Stream 1 takes sound and stream 2 does not exist. Both calls are refused, and the export can
    // still be finished afterwards.
    EXPECT_GT(0, engine.PushFrame(1, planes, lineSizes)) << "no picture for the sound";
    EXPECT_GT(0, engine.PushFrame(2, planes, lineSizes));
    EXPECT_EQ(0, engine.FinishPushMode()) << engine.Message();
    EXPECT_EQ("h264 320x240 7, aac 44100 2", Describe(target));
    EXPECT_NEAR(5 * 1024 / 44100.0, ProbeNumber(target, "a", "stream=duration"), 0.03);
}

TEST_F(Engine, DoesNothingAfterAFailedStart)
{
    const uint8_t* planes[4] = {};
    const int lineSizes[4] = {};
    // After the failed start, each further call of push mode must return an error instead of using
    // a missing encoder, and no target may be left behind.
    EXPECT_GT(0, engine.StartPushMode("missing.mp4", target));
    EXPECT_FALSE(engine.PushEncoder(0));
    EXPECT_GT(0, engine.PushFrame(0, planes, lineSizes));
    EXPECT_GT(0, engine.FinishPushMode());
    EXPECT_FALSE(ReadWholeFile(target));
    EXPECT_EQ(0, engine.Main({"-i", films->clip, target})) << "the engine itself is as good as new";
}

TEST_F(Engine, ReadsDamagedFilmsAsFarAsPossible)
{
    const CString whole = folder.path + "\\whole.mkv", damaged = folder.path + "\\damaged.mkv";
    ASSERT_EQ(0, engine.Main({"-i", films->film, "-c", "copy", whole}));
    const CString content = ReadWholeFile(whole).value();
    for (int part = 1; part < 8; ++part) {
        CString rest = content.substr(0, content.size() * part / 8);
        // The first 1500 bytes stay intact, then every 997th byte is damaged. An exclusive or with
        // 0x55 changes any value, so each of these bytes really differs.
        for (size_t i = 1500; i < rest.size(); i += 997) rest[i] ^= 0x55;
        ASSERT_TRUE(ReplaceWholeFile(damaged, rest));
        const int result = engine.Main({"-y", "-i", damaged, target});
        // The result must be a playable file or an error message.
        EXPECT_EQ(result == 0, !Describe(target).empty());
        // The message must be empty after a success, so one from an earlier round may not remain.
        EXPECT_EQ(result == 0, engine.Message().empty());
        // Otherwise a round that fails early would find the playable file of the round before.
        DeleteFileA(target.c_str());
    }
}

} // namespace
