/*
 * Puts together the line of text that tells the user what the recorder is doing. Text picks the
 * wording by the controller's state; before and during a recording, NotesOnRecording adds
 * reminders of settings to it. The methods read the settings, the controller and the hot keys anew
 * at each call and keep nothing, so the line is only as fresh as the latest call of Text. If the
 * panel has too little room, the key hint gives way before a recording, and single notes during
 * it.
 */
#include "recorder/app/stateline.h"

#include "framework/resources.h"
#include "media/playerlimits.h"
#include "recorder/app/afterrecording.h"
#include "recorder/resource.h"

namespace {

constexpr char BetweenNotes[] = "  ·  ";

// Returns what the settings draw on every picture of a recorded screen: "time, text, image".
CString ListDrawnParts(const RecorderSettings& settings)
{
    const CaptionOverlaySettings& caption = settings.caption;
    CString parts;
    // A caption that is switched on but has no text or no image file draws nothing, so it isn't
    // listed.
    for (const auto& [isDrawn, text] : {std::pair(settings.showTime, IDS_TIME),
                                        {caption.showText && !caption.text.empty(), IDS_TEXT},
                                        {caption.showImage && !caption.imageFile.empty(), IDS_IMAGE}})
        if (isDrawn) parts += (parts.empty() ? "" : ", ") + LoadText(text);
    return parts;
}

// Windows adds the name of the sound card, as in "Stereo Mix (Realtek Audio)". The panel has little room, so
// it shows that name only if several inputs have the same one before it.
CString NameInPanel(const CString& input, const CStringArray& inputs)
{
    const size_t end = input.find(" (");
    const CString name = input.substr(0, end);
    const auto isNamesake = [&](const CString& other) { return other.starts_with(name + " ("); };
    // The input counts itself if it is in the list, so it takes two matches to make a namesake.
    // With "Microphone (USB Audio)" and "Microphone (Webcam)", end is 10 and the result is "USB
    // Audio"; without the second one, it is "Microphone".
    if (end == CString::npos || std::ranges::count_if(inputs, isNamesake) < 2) return name;
    const CString card = input.substr(end + 2);
    return card.ends_with(')') ? card.substr(0, card.size() - 1) : card;
}

} // namespace

CString StateLine::Text() const
{
    switch (controller.State()) {
    case RecorderState::Idle:
        return BeforeRecording();
    case RecorderState::Preparing:
        return WithKey(IDS_PREPARING, IDS_PRESS_TO_STOP, StartStopKey);
    case RecorderState::Recording:
        return WhileRecording();
    case RecorderState::Paused:
        return WithKey(IDS_PAUSED, IDS_PRESS_TO_CONTINUE, PauseKey);
    case RecorderState::Saving:
        return LoadText(IDS_SAVING);
    default:
        return LoadText(IDS_PREVIEWING);
    }
}

// The key is only mentioned while hotKeys holds it, so that the line doesn't promise a key that
// does nothing.
CString StateLine::WithKey(int stateText, int keyText, HotKeyAction action) const
{
    return LoadText(stateText) + (hotKeys.Holds(action)
                                      ? BetweenNotes + LoadTextWith(keyText, settings.hotKeys[action].Name())
                                      : "");
}

CString StateLine::BeforeRecording() const
{
    CRect area = selector.IsOpen() ? selector.RecordedPart() : RecordingArea(settings);
    if (settings.captureMode == CaptureWebcam) {
        area = {0, 0, settings.webcamWidth, settings.webcamHeight};
        // Odd rotations turn the picture on its side: 1280 x 720 becomes 720 x 1280. Swapping
        // right and bottom is enough because left and top are 0.
        if (settings.rotation % 2) std::swap(area.right, area.bottom);
    }
    const CString size = settings.captureMode == CaptureFullScreen ? DescribePrimaryScreen() : SizeText(area);
    // The area is empty if the window to be recorded no longer exists. Then the size is left out,
    // but warnings and notes still follow.
    CString notes = area.IsEmpty() ? "" : BetweenNotes + size;
    if (const int warning = WarningAboutRecording(area.Size())) notes += BetweenNotes + LoadText(warning);
    for (const CString& note : NotesOnRecording()) notes += BetweenNotes + note;
    const CString line = WithKey(IDS_READY, IDS_PRESS_TO_START, StartStopKey) + notes;
    // Only the key hint is dropped here. The notes stay even if they don't fit either.
    return panel.HasRoomFor(line) ? line : LoadText(IDS_READY) + notes;
}

CString StateLine::WhileRecording() const
{
    const int state = controller.LacksMicrophone() ? IDS_NO_MICROPHONE
                      : settings.recordSound       ? IDS_RECORDING
                                                   : IDS_RECORDING_WITHOUT_MICROPHONE;
    // A missing microphone is also reported as a fault for the first seconds. If that is the
    // newest one, the line goes on below, where the same text gets its key hint. Other faults
    // replace the whole line.
    if (const CString fault = faults.Newest(); !fault.empty() && fault != LoadText(state)) return fault;
    if (drawing.IsOpen()) return WithKey(IDS_DRAWING, IDS_PRESS_FOR_TOOLBOX, ToolboxKey);
    CString line = PictureStandsStill() && !controller.LacksMicrophone()
                       ? LoadText(IDS_RECORDING) + BetweenNotes + LoadText(IDS_PICTURE_STANDS_STILL)
                       : WithKey(state, IDS_PRESS_TO_STOP, StartStopKey);
    // A note that doesn't fit is skipped, but a shorter one after it may still find room.
    for (const CString& note : NotesOnRecording())
        if (panel.HasRoomFor(line + BetweenNotes + note)) line += BetweenNotes + note;
    return line;
}

// Returns the id of a warning about the next recording, or 0.
int StateLine::WarningAboutRecording(CSize size) const
{
    const OutputFormat format = settings.FormatInUse();
    const bool isTooLarge = InfoOf(format).isEncoded && IsTooLargeForManyPlayers(size, {});
    // StartWebcamAlone switches off the time, caption and logo, so the user learns here that they
    // will be absent. The first warning that applies wins, and the ones below are only for
    // recordings of the screen.
    if (settings.captureMode == CaptureWebcam)
        return !ListDrawnParts(settings).empty() ? IDS_WEBCAM_WITHOUT_TEXT
               : isTooLarge                      ? IDS_FILM_TOO_LARGE
                                                 : 0;
    if (PictureStandsStill()) return IDS_PICTURE_STANDS_STILL;
    if (format == OutputFormat::ThreeGp) return IDS_FILM_TOO_SMALL;
    // StartWebcamBeside drops the webcam's sound if the recording itself has none.
    if (settings.recordWebcam && settings.webcamSound && !settings.recordSound)
        return IDS_WEBCAM_WITHOUT_SOUND;
    return isTooLarge ? IDS_FILM_TOO_LARGE : 0;
}

// Returns what may have been set for an earlier recording.
CStringArray StateLine::NotesOnRecording() const
{
    CStringArray notes;
    const bool hasSound = InfoOf(settings.FormatInUse()).hasSound;
    const bool hasVoice = hasSound && settings.recordSound && !controller.LacksMicrophone();
    // "Stereo Mix" would also hear itself.
    if (hasVoice && settings.playMicrophone) notes.push_back(LoadText(IDS_SOUND_INPUT_IS_PLAYED));
    if (const CString& input = settings.soundDevice; hasVoice && !input.empty()) {
        const bool isShared =
            settings.captureMode != CaptureWebcam && settings.recordWebcam && settings.webcamSound;
        notes.push_back(LoadTextWith(isShared ? IDS_SOUND_INPUT_OF_WEBCAM : IDS_SOUND_INPUT,
                                     NameInPanel(input, soundInputs)));
    }
    if (settings.captureMode != CaptureWebcam) {
        if (!settings.recordCursor) notes.push_back(LoadText(IDS_NO_CURSOR));
        // Depends on hasSound instead of hasVoice, because clicks are recorded without a
        // microphone too: StartScreen then uses Silence as the source.
        if (hasSound && settings.clickSound) notes.push_back(LoadText(IDS_CLICKING_SOUNDS));
        if (const CString parts = ListDrawnParts(settings); !parts.empty())
            notes.push_back(LoadTextWith(IDS_FILM_WITH, parts));
    }
    constexpr int lowVolume = 50;
    // A volume of 49 is mentioned, 50 is not.
    if (hasVoice && settings.volume < lowVolume)
        notes.push_back(Format(LoadText(IDS_LOW_VOLUME).c_str(), settings.volume));
    if (hasVoice &&
        (settings.bitsPerSample < settings.UsualSampleBits || settings.sampleRate < settings.UsualSampleRate))
        notes.push_back(LoadText(IDS_LOW_SOUND_QUALITY));
    return notes;
}
