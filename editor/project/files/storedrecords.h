// The records in a project's files, in little-endian byte order. If a field tells that a block follows, any
// nonzero number means yes. Unnamed bytes are written as 0. Other programs write memory addresses into the
// fields with that name.
#pragma once

#include "editor/effects/overlays/callouttextstyle.h"
#include "editor/effects/overlays/captionstyle.h"
#include "media/mediainfo.h"

// The ".umproj" file.

struct StoredSequenceTable
{
    int8_t sequenceCount;
    uint8_t unused[3];
    uint32_t companionsHash; // see ProjectHashes
};

struct StoredSequence
{
    int64_t sourceTotalMs, durationMs; // for other programs; calculated from the items
    VideoStreamInfo videoFormat;
    AudioStreamInfo audioFormat;
    uint8_t sizeIsChosen;
    int8_t trackCount;
    uint8_t filledParts; // ProjectParts; 0 in older files
    uint8_t hashCheck;   // of both hashes; other programs write something else there
    uint32_t folderHash; // see ProjectHashes
};

struct StoredTrack
{
    char trackId[32]; // without a terminating zero
    uint8_t trackType;
    uint8_t trackMark; // 255 if it has an id
    char trackName[101];
    uint8_t locked;
    int32_t itemCount;
    uint32_t address;
    char effectSetName[40];
    int32_t effectSetIndex; // for other programs; the name is used instead
};

struct StoredItem
{
    int64_t startMs;
    uint8_t unused1[4];
    uint8_t itemKind, audioMark;
    uint8_t unevennessIsKnown; // 0 in older files, whose films may all be uneven
    uint8_t unused2;
    int32_t fromRecording;
    int32_t motionOffsetMs, hiddenStartMs, hiddenEndMs, fadeInBeforeMs, fadeOutAfterMs;
    uint8_t unused3[248];
    int64_t sourceBytes; // 0 in older files
    uint32_t sourceSample;
    uint8_t unused8;
    char sourcePath[260];
    uint8_t unused4[7];
    int64_t trimInMs, sourceRangeMs, pictureOffsetMs, lengthMs;
    uint32_t addresses[4];
    uint32_t itemTransition, pictureSettings, pictureProps, audioLevels; // their blocks follow in this order
    uint32_t decoderAddress;
    int32_t streamInfoLength; // followed by the stream info
    uint32_t streamInfoAddress;
    uint8_t unused5[4];
};

struct StoredTransition
{
    int64_t startMs; // for other programs; calculated from the end of the item
    char typeName[37];
    uint8_t unused1[3];
    int64_t durationMs;
    uint8_t unused2[16];
    int32_t typeIndex;
    uint8_t unused3[12];
};

struct StoredPictureProperties
{
    int8_t transparency;
    uint8_t unused1[3];
    int32_t rotation, flip, contrast, saturation, brightness, hue, unused2;
    FloatRect crop, placement;
    int32_t unused3;
};

struct StoredAudioLevels
{
    int32_t volume, speed, fadeIn, fadeOut;
};

// The additional files.

struct StoredMarker
{
    int64_t timeMs;
    int32_t unused1, nameLength, unused2, noteLength, unused3[2];
};

// Which edges of a record are exact, as bits. ExactEdges explains them.
using StoredExactEdges = uint8_t;

struct StoredCallout
{
    int64_t startMs;
    StoredExactEdges exactEdges;
    uint8_t unused1[7];
    int64_t durationMs;
    uint32_t unused2;
    char shapeKey[36]; // without a terminating zero
    int32_t textLength, unused3;
    StoredTextFont font;
    uint32_t unused4, textColor, unused5;
    StoredCalloutTextStyle style;
    FloatPoint chosenCorner;
    uint8_t unused6[8];
    FloatPoint chosenAlongX, chosenAlongY;
    FloatRect rect;
    float showSeconds, fadeOutSeconds;
    int32_t flashHotSpot;
    uint8_t clickAction, unused7[3];
    int32_t pauseAtEnd;
    char actionTarget[260];
    char pictureTrackId[32]; // without a terminating zero
};

struct StoredCaption
{
    int64_t startMs;
    int32_t motionBeforeMs, motionAfterMs;
    int64_t durationMs;
    StoredCaptionStyle style;
    StoredExactEdges exactEdges;
    uint8_t unused[3];
};

struct StoredEffectSet
{
    char setName[40];
    int32_t entryCount, unused;
};

struct StoredEffectEntry
{
    int64_t startMs;
    StoredExactEdges exactEdges;
    uint8_t unused[3];
    float chosenAlongYx; // The chosen area has the space that older files don't use.
    int64_t durationMs;
    FloatPoint chosenCorner;
    int64_t leadMs, tailMs;
    FloatPoint chosenAlongX;
    PixelRect rect;
    int32_t effectId;
    char effectName[40];
    int32_t paramLength;
    float chosenAlongYy;
    int32_t labelLength; // the label follows the parameters
};

struct StoredClipboxRecord
{
    char id[32]; // without a terminating zero
    char path[260];
};

static_assert(sizeof(StoredSequenceTable) == 8 && sizeof(StoredSequence) == 192 &&
              sizeof(StoredTrack) == 188 && sizeof(StoredItem) == 648 && sizeof(StoredTransition) == 88 &&
              sizeof(StoredPictureProperties) == 68 && sizeof(StoredAudioLevels) == 16);
static_assert(sizeof(StoredMarker) == 32 && sizeof(StoredCallout) == 568 && sizeof(StoredCaption) == 456 &&
              sizeof(StoredEffectSet) == 48 && sizeof(StoredEffectEntry) == 128 &&
              sizeof(StoredClipboxRecord) == 292);

// Writes fields without a terminating zero. StoredName reads them.
template<size_t size>
void StoreKey(char (&field)[size], std::string_view key)
{
    key.copy(field, size);
}
