/*
 * Carries out each public call by parsing its arguments, running an Mp3EnginePlayer in the fitting
 * mode and turning the outcome into a return value. Calls for a whole file go through WithPlayer,
 * whose callback sets up the player's output or input before it starts the playlist. Feeding
 * pieces works differently: the player lives on in the caller's shared_ptr from the first
 * Mp3EngineFeed until Mp3EngineFree.
 */
#include "spare/audio/mp3engine/mp3engine.h"

#include <cstdio>

#include "spare/audio/mp3engine/consolekeys.h"
#include "spare/audio/mp3engine/mp3engineplayer.h"
#include "spare/audio/mp3engine/samefile.h"

namespace {

constexpr int failure = 4;

Mp3EngineOptions Mp3EngineSetup(const CStringArray& arguments)
{
    Mp3EngineOptions options = ParseEngineOptions(arguments, HasConsole());
    const auto warn = [&](const char* message) { EngineWarn(arguments[0], message); };
    if (options.verbosity >= 0) EngineConsole().ShowStatus("Vestrel MP3 engine\n");
    if (options.usesReplayGain) {
        if (options.ignoresVolumeTags) warn("volume adjustment ignored with Replay Gain enabled");
        options.ignoresVolumeTags = true;
    }
    // This includes -1, which would show the same tags again and again.
    if (options.showsTagsOnly && options.repeat != 1) {
        warn("ignoring repeat");
        options.repeat = 1;
    }
    return options;
}

// Calls the function with a player for these arguments. Returns the error value if the arguments are invalid.
template<class Result, class Work>
Result WithPlayer(const CStringArray& arguments, Mp3EnginePlayer::Mode mode, Result onFailure, Work work)
{
    try {
        const Mp3EngineOptions options = Mp3EngineSetup(arguments);
        if (options.files.empty()) throw EngineError("no file given");
        Mp3EnginePlayer player(options, mode);
        if (options.hasConsoleKeys) player.readKey = ReadConsoleKey;
        // An EngineError thrown in here is also turned into the error value. Other exceptions,
        // such as std::bad_alloc, reach the caller.
        return work(player, options);
    } catch (const EngineError& error) {
        EngineWarn(arguments.empty() ? "" : arguments[0], error.what());
        return onFailure;
    }
}

int PlayOnSoundCard(const CStringArray& arguments, bool readsTags)
{
    return WithPlayer(arguments, Mp3EnginePlayer::Play, failure, [&](auto& player, auto& options) {
        // Must be set before PlayPlaylist, whose Begin initializes the output.
        player.output = MakeWaveOutModule();
        player.readsTags = readsTags;
        return player.PlayPlaylist({options.files.back()}) < 0 ? failure : 0;
    });
}

// Searches the open file or, if it is null, the one in the arguments.
int64_t FindByteOffset(const CStringArray& arguments, FilePtr file)
{
    return WithPlayer(arguments, Mp3EnginePlayer::FindOffset, int64_t(-1), [&](auto& player, auto& options) {
        player.openInput = std::move(file);
        // The result isn't needed: the offset stays -1 unless the file was opened and decoding
        // began.
        player.PlayPlaylist({options.files.back()});
        return player.ByteOffset();
    });
}

} // namespace

int Mp3EngineRun(const CStringArray& arguments)
{
    return PlayOnSoundCard(arguments, true);
}

int Mp3EngineRunPlain(const CStringArray& arguments)
{
    return PlayOnSoundCard(arguments, false);
}

int Mp3EngineCopyTags(const CStringArray& arguments)
{
    return WithPlayer(arguments, Mp3EnginePlayer::CopyTags, failure, [](auto& player, auto& options) {
        if (!options.hasOutput) return 0;
        // The opened file is handed over as openInput, so the player doesn't open the path again.
        // For "-", the player takes stdin itself.
        const CString& path = options.files.front();
        // The output is only emptied if the input can be opened and is another file.
        if (path != "-" && !(player.openInput = OpenForReading(path))) return failure;
        if (IsSameLocalFile(path, options.outputPath)) return failure;
        player.tagCopy = OpenForWriting(options.outputPath);
        return !player.tagCopy || player.PlayPlaylist({path}) < 0 ? failure : 0;
    });
}

int Mp3EngineScanHeaders(const CStringArray& arguments)
{
    return WithPlayer(arguments, Mp3EnginePlayer::ScanHeaders, failure, [](auto& player, auto& options) {
        return player.PlayPlaylist({options.files.back()}) < 0 ? failure : 0;
    });
}

int64_t Mp3EngineByteOffset(const CStringArray& arguments)
{
    return FindByteOffset(arguments, {nullptr, std::fclose});
}

int64_t Mp3EngineByteOffsetFrom(int descriptor, const CStringArray& arguments)
{
    // After fdopen succeeds, closing the file also closes the descriptor. FindByteOffset owns the
    // file, so this happens for invalid arguments too.
    FilePtr file(descriptor < 0 ? nullptr : fdopen(descriptor, "rb"), std::fclose);
    return file ? FindByteOffset(arguments, std::move(file)) : -1;
}

int Mp3EngineProbe(const CStringArray& arguments)
{
    return WithPlayer(arguments, Mp3EnginePlayer::Probe, 0, [](auto& player, auto& options) {
        player.PlayPlaylist({options.files.front()});
        // Fractions are cut off, so 90.5 seconds return 90.
        return int(player.PlayedTime() / EngineSecond);
    });
}

int Mp3EngineFeed(const CStringArray& arguments, std::shared_ptr<Mp3EnginePlayer>& player,
                  std::span<const uint8_t> piece)
{
    // The arguments matter only in the call that creates the player.
    if (player) return player->PlayPiece(piece) < 0 ? failure : 0;
    try {
        player = std::make_shared<Mp3EnginePlayer>(Mp3EngineSetup(arguments));
    } catch (const EngineError& error) {
        EngineWarn(arguments.empty() ? "" : arguments[0], error.what());
        return failure;
    }
    player->output = MakeWaveOutModule();
    if (player->Begin() < 0) return failure;
    // The player exists now, so this call takes the first branch and doesn't recurse again.
    return Mp3EngineFeed(arguments, player, piece);
}

void Mp3EngineFree(std::shared_ptr<Mp3EnginePlayer>& player)
{
    // Finish comes first because it still decodes the last frame and completes the output.
    if (player) player->Finish();
    player.reset();
}
