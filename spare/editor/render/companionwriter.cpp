// Passes a film to an external program, which encodes it. That program creates two blocks of shared memory:
// one for commands and replies, one for the settings and then for each frame. A mutex protects both.
#include "spare/common/process.h"
#include "spare/editor/render/otherexports.h"

#include "common/files/paths.h"
#include "common/system/process.h"
#include "common/text/numbers.h"
#include "editor/places.h"
#include "editor/render/sound/soundmixer.h"
#include "framework/wide.h"

namespace {

constexpr const char* Companion = "Quindelo.exe";
constexpr const wchar_t *ControlName = L"avProcCom_98123", *MutexName = L"avProcCom_mu_98123";
constexpr ULONGLONG TimeoutMs = 30'000, LifeCheckMs = 1000;
constexpr DWORD LookIntervalMs = 5;
constexpr size_t RoomForSound = 5 << 20;

enum Word : int32_t
{
    CreateData = 0x200,
    SettingsAreThere = 0x201,
    FrameIsThere = 0x202,
    Acknowledged = 0x203,
    ExportEnded = 0x205
};

struct ControlBlock
{
    int32_t answer, command, dataSize;
    char dataName[244];
};
static_assert(sizeof(ControlBlock) == 256);

struct SettingsBlock
{
    int8_t kind, psp, createFully, formatMode;
    char reserved[30], videoEncoder[260], gap[2];
    float frameRate;
    int32_t width, height, videoBitrate;
    char audioEncoder[260];
    int32_t sampleRate, channels, audioBitrate;
    char outputPath[260], outputFolder[260];
    char uploadAndDisc[1148]; // stays empty, because every program can read the block
};
static_assert(sizeof(SettingsBlock) == 2252);

// Followed by the picture's rows and the sound. The program sets both sizes to 0 when it has read them.
struct FrameHeader
{
    int32_t picture = -1, pictureBytes = 0, reserved = 0, stride = 0, width = 0, height = 0;
    int32_t sound = -1, soundBytes = 0, reserved2 = 0;
};
static_assert(sizeof(FrameHeader) == 36);

template<size_t Size>
void CopyText(char (&field)[Size], const CString& text)
{
    if (text.size() >= Size) throw ExportFailure{"\"" + text + "\" is too long for " + Companion + "."};
    text.copy(field, text.size());
}

SettingsBlock BlockOf(const ExportSettings& settings)
{
    SettingsBlock block{.kind = int8_t(settings.kind),
                        .createFully = settings.createFully,
                        .formatMode = int8_t(settings.formatMode),
                        .frameRate = float(settings.frameRate),
                        .width = settings.width,
                        .height = settings.height,
                        .videoBitrate = settings.videoBitrate,
                        .sampleRate = settings.sampleRate,
                        .channels = settings.channels,
                        .audioBitrate = settings.audioBitrate};
    block.psp = std::ranges::count(settings.options, "psp") > 0;
    CopyText(block.videoEncoder, settings.videoEncoder);
    CopyText(block.audioEncoder, settings.audioEncoder);
    CopyText(block.outputPath, settings.outputPath);
    CopyText(block.outputFolder, settings.outputFolder);
    return block;
}

using View = Owner<void*, UnmapViewOfFile>;

// Returns null if the block is missing or too small.
View OpenBlock(const wchar_t* name, size_t size)
{
    const CHandle mapping(OpenFileMappingW(FILE_MAP_WRITE, FALSE, name));
    return View(mapping ? MapViewOfFile(mapping, FILE_MAP_WRITE, 0, 0, size) : nullptr);
}

class CompanionWriter : public ExportWriter
{
public:
    CompanionWriter(const ExportSettings& settings, const ProjectContent& content,
                    std::function<void()> whileWaiting)
        : whileWaiting(std::move(whileWaiting)),
          dataSize(size_t(settings.width) * settings.height * 8 + RoomForSound)
    {
        size = {settings.width, settings.height};
        clock = FrameClock::OfRate(settings.frameRate);
        if (!settings.noAudio && HasClips(content.sequence, TrackType::Audio))
            sound = {settings.channels, 16, settings.sampleRate};
        const SettingsBlock block = BlockOf(settings);
        ConnectCompanion();
        Await([&] {
            std::memcpy(data, &block, sizeof block);
            Control().command = SettingsAreThere;
            return true;
        });
        WaitForCompanionAnswer();
    }

    // After a cancelled export, the external program must not wait for more frames.
    ~CompanionWriter() override
    {
        if (!ended)
            Locked([&] {
                Control().command = ExportEnded;
                return true;
            });
    }

    void AddFrame(const SharedPicture& frame) override { Hand(*frame->Pixels()); }
    void AddSound(std::span<const int16_t> more) override
    {
        samples.insert(samples.end(), more.begin(), more.end());
    }

    void Finish() override
    {
        while (!samples.empty()) Hand({});
        Await([&] {
            if (IsDataTaken() && Control().command < 1) {
                Control().command = ExportEnded;
                ended = true;
            }
            return ended;
        });
    }

private:
    ControlBlock& Control() const { return *static_cast<ControlBlock*>(static_cast<void*>(control)); }
    FrameHeader& Header() const { return *static_cast<FrameHeader*>(static_cast<void*>(data)); }
    bool IsDataTaken() const { return Header().pictureBytes == 0 && Header().soundBytes == 0; }

    void ConnectCompanion()
    {
        const CString program = Places().programFolder + "\\" + Companion;
        if (!IsProcessRunning(Companion) && !RunCommandLine(program))
            throw ExportFailure{"The program \"" + program + "\" is missing or could not be started."};
        Await([&] { return bool(control = OpenBlock(ControlName, sizeof(ControlBlock))); });
        const CString name = NewGuidString();
        Await([&] {
            Control() = {0, CreateData, int32_t(dataSize)};
            CopyText(Control().dataName, name);
            return true;
        });
        WaitForCompanionAnswer();
        data = OpenBlock(Wide(name).c_str(), dataSize);
        if (!data) throw ExportFailure{Format("%s has no room for the frames.", Companion)};
    }

    void WaitForCompanionAnswer()
    {
        Await([&] { return std::exchange(Control().answer, 0) == Acknowledged; });
    }

    // Includes the sound since the last picture.
    void Hand(const PixelImage& picture)
    {
        const size_t count = std::min(samples.size(), RoomForSound / 4);
        const int stride = picture.Width() * 4;
        Await([&] {
            if (!IsDataTaken()) return false;
            Header() = {picture.IsValid() ? 0 : -1,
                        stride * picture.Height(),
                        0,
                        stride,
                        picture.Width(),
                        picture.Height(),
                        -1,
                        int32_t(count * 2)};
            char* next = reinterpret_cast<char*>(&Header() + 1);
            for (int y = 0; y < picture.Height(); ++y, next += stride)
                std::memcpy(next, picture.Row(y), stride);
            std::copy_n(samples.begin(), count, reinterpret_cast<int16_t*>(next));
            Control().command = FrameIsThere;
            return true;
        });
        samples.erase(samples.begin(), samples.begin() + count);
    }

    // Also returns false if the mutex isn't available immediately.
    bool Locked(const std::function<bool()>& step) const
    {
        const DWORD result = WaitForSingleObject(mutex, 50);
        if (result != WAIT_OBJECT_0 && result != WAIT_ABANDONED) return false;
        const Owner<HANDLE, ReleaseMutex> held(mutex);
        return step();
    }

    // Repeats the step with the mutex until it returns true.
    void Await(const std::function<bool()>& step) const
    {
        ULONGLONG waitedMs = 0;
        for (ULONGLONG nextCheck = LifeCheckMs;; whileWaiting()) {
            const ULONGLONG start = GetTickCount64(); // without the time during which the user paused
            if (Locked(step)) return;
            Sleep(LookIntervalMs);
            if ((waitedMs += GetTickCount64() - start) < nextCheck) continue;
            nextCheck += LifeCheckMs;
            if (waitedMs >= TimeoutMs || !IsProcessRunning(Companion))
                throw ExportFailure{Format("%s does not answer.", Companion)};
        }
    }

    const std::function<void()> whileWaiting;
    const size_t dataSize;
    const CHandle mutex{CreateMutexW(nullptr, FALSE, MutexName)};
    View control, data;
    std::vector<int16_t> samples;
    bool ended = false;
};

} // namespace

std::unique_ptr<ExportWriter> OpenCompanionWriter(const ExportSettings& settings,
                                                  const ProjectContent& content,
                                                  std::function<void()> whileWaiting)
{
    return std::make_unique<CompanionWriter>(settings, content, std::move(whileWaiting));
}
