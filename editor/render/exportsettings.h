// The settings of a production.
#pragma once

#include "framework/geometry.h"
#include "framework/text.h"

enum class OutputKind
{
    File,
    Device,
    Upload,
    Disk
};

enum class FormatMode // an external encoder also gets these numbers
{
    SelfPlaying,
    Recording,
    Swf,
    Catalogue
};

struct ExportSettings
{
    // Returns whether the wizard's settings require ExportJob::JoinRecordings instead of Run. That uses only
    // the output path, so if another setting must have an effect there, pass it on in StartProduction, or
    // return false here.
    bool JoinsRecordings() const
    {
        return kind == OutputKind::File && !createFully &&
               (formatMode == FormatMode::Recording || formatMode == FormatMode::SelfPlaying);
    }

    // Every page that sets up a production calls this, and the DVD, too. If each of them must choose a new
    // setting, add it as a parameter: the compiler then names the callers.
    void SetPicturesAndSound(double newFrameRate, CSize size, int newSampleRate, int newChannels)
    {
        frameRate = newFrameRate;
        width = size.cx;
        height = size.cy;
        keepShape = true;
        sampleRate = newSampleRate;
        channels = newChannels;
    }

    OutputKind kind = OutputKind::File;
    FormatMode formatMode = FormatMode::Recording;
    bool createFully = false;
    CString outputFolder;

    CString uploadAccount, uploadPassword, uploadCategory, uploadTitle, uploadDescription, uploadTags;
    bool uploadPersonal = false, shareTwitter = false, shareFacebook = false;

    CString dvdLabel;
    int dvdAspect = 0, dvdTvStandard = 0, dvdQuality = 0, dvdDiscType = 0; // indexes in the DVD page's lists
    CString dvdDrive;
    bool dvdMakeImage = false, dvdBurn = false;

    // ExportJob::Run uses only the following members.

    // The extension sets the format: ".wqz" and ".wqn" are recordings and ".exe" is a self-playing file, all
    // with the project's quizzes. ".swf" is a Flash movie. FFmpeg writes all others.
    CString outputPath;
    // 0 uses the value of the sequence. FFmpeg needs even sizes, so odd ones are rounded down. ".3gp"
    // uses the size and the sound that the format requires, and ".flv" the sample rate.
    double frameRate = 0;
    int width = 0, height = 0;
    bool keepShape = false; // adds black bars if the shape differs, instead of distorting the picture
    int sampleRate = 0, channels = 0;

    // Only for FFmpeg.
    CString videoEncoder, audioEncoder;     // such as "libx264"; empty uses the default of the format
    int videoBitrate = 0, audioBitrate = 0; // kbit/s; 0 selects a quality that keeps text sharp
    bool noVideo = false, noAudio = false;  // a project without sound never has a sound stream
    CStringArray options;                   // such as "-f", "mpegts"; they override the other settings

    bool operator==(const ExportSettings&) const = default;
};
