// Writes a recording or a self-playing file.
#include <utility>

#include "audio/captureparams.h"
#include "common/files/fileaccess.h"
#include "editor/places.h"
#include "editor/render/export/exportwriter.h"
#include "editor/render/export/exportedrecording.h"
#include "editor/render/export/recordingsize.h"
#include "editor/render/sound/soundmixer.h"
#include "recfile/recordingwriter.h"

namespace {

class OwnFormatWriter : public ExportWriter
{
public:
    OwnFormatWriter(const ExportSettings& settings, const ProjectContent& content)
        : content(content), target(settings.outputPath)
    {
        size = {settings.width, settings.height};
        clock = FrameClock::OfRate(settings.frameRate);
        if (!settings.noAudio && HasClips(content.sequence, TrackType::Audio))
            sound = {settings.channels, 16, settings.sampleRate};
        writer.programFolder = Places().programFolder;
        writer.tempFolder = Places().TempFolder();
        writer.takesFilm = ShowsFilms(content);
    }

    ~OwnFormatWriter()
    {
        const CString soundFile = writer.audioFilePath;
        writer.Abort();
        if (!soundFile.empty()) ForceDeleteFile(soundFile);
    }

    void Open()
    {
        Check(writer.Open({.outputPath = target.WorkPath(),
                           .frameRate = float(double(clock.frames) / double(clock.seconds)),
                           .width = size.cx,
                           .height = size.cy,
                           .rect = CRect({}, size)}));
        // MP3 only supports some sample rates.
        if (sound.IsValid())
            Check(writer.BeginAudio(sound.sampleRate, sound.channels, Mp3Sound, 128) ||
                  writer.BeginAudio(sound.sampleRate, sound.channels, PcmSound));
    }

    void AddFrame(const SharedPicture& frame) override
    {
        if (std::exchange(last, frame) == frame) return Check(writer.AddRepeat());
        const SharedImage pixels = frame->Pixels();
        Check(writer.AddFrame(pixels->Row(0), int(pixels->Stride())));
    }

    void AddSound(std::span<const int16_t> samples) override
    {
        Check(writer.WriteAudio(samples.data(), samples.size_bytes()));
    }

    // After an error, the file is closed but incomplete.
    void Finish() override
    {
        Check(writer.Close() && writer.lastError == RecordingError::None);
        beforeKeep();
        target.Deliver(content.quizItems);
    }

private:
    void Check(bool done) const
    {
        if (!done) target.Fail(writer.lastError);
    }

    const ProjectContent& content;
    const ExportedRecording target;
    RecordingWriter writer;
    SharedPicture last;
};

} // namespace

std::unique_ptr<ExportWriter> OpenRecordingWriter(const ExportSettings& settings,
                                                  const ProjectContent& content)
{
    auto writer = std::make_unique<OwnFormatWriter>(settings, content);
    writer->Open();
    return writer;
}
