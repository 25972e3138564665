// Describes one production.
#pragma once

#include "framework/text.h"

enum class OutputKind
{
    File,
    Device,
    Upload,
    Disk
};

enum class FormatMode
{
    Recording,
    SelfPlaying,
    Swf,
    Catalogue
};

struct ExportSettings
{
    // Whether the wizard's choice asks for ExportJob::JoinRecordings in the place of Run.
    bool JoinsRecordings() const
    {
        return kind == OutputKind::File && !createFully &&
               (formatMode == FormatMode::Recording || formatMode == FormatMode::SelfPlaying);
    }

    OutputKind kind = OutputKind::File;
    FormatMode formatMode = FormatMode::Recording;
    bool createFully = false;
    CString outputFolder;

    CString uploadAccount, uploadPassword, uploadCategory, uploadTitle, uploadDescription, uploadTags;
    bool uploadPersonal = false, shareTwitter = false, shareFacebook = false;

    CString dvdLabel;
    int dvdAspect = 0, dvdTvStandard = 0, dvdQuality = 0, dvdDiscType = 0; // rows of the DVD page's lists
    CString dvdDrive;
    bool dvdMakeImage = false, dvdBurn = false;

    // The job reads only what follows.

    // Its extension chooses the route: ".wqz" and ".wqn" a recording, ".exe" a self-playing file, both with
    // the project's quizzes; ".swf" a Flash movie; any other goes to FFmpeg.
    CString outputPath;
    // 0 takes the sequence's value. FFmpeg's sizes are rounded down to even ones; ".3gp" and ".flv" have the
    // size and sound that their formats ask for.
    double frameRate = 0;
    int width = 0, height = 0;
    bool keepShape = false; // a size of another shape gets black bars; else the pictures are stretched
    int sampleRate = 0, channels = 0;

    // For FFmpeg only.
    CString videoEncoder, audioEncoder;     // its names, such as "libx264"; empty: the format's usual one
    int videoBitrate = 0, audioBitrate = 0; // kbit/s; 0: a quality that keeps text sharp
    bool noVideo = false, noAudio = false;  // a project without sound gives no sound stream anyway
    CStringArray options; // of the output, such as "-f", "mpegts"; they come last and so have the last word

    bool operator==(const ExportSettings&) const = default;
};
