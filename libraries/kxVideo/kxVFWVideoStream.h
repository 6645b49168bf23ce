#pragma once

#include "kxVideo/kxVideoFileStream.h"

#include <vector>

namespace kxVideo
{

/// Which compressor an AVI file is written with, and how well.
struct AVICOMPRESSOPTIONS
{
    static constexpr std::uint32_t videoType = platform::MakeFourCC("vids");
    static constexpr std::uint32_t bestQuality = 10000;
    static constexpr std::uint32_t defaultQuality = 0xFFFFFFFF;

    std::uint32_t fccType = videoType;
    std::uint32_t fccHandler = platform::MakeFourCC("MJPG");
    std::uint32_t dwQuality = defaultQuality;
};

/// Writes AVI files with one video stream, in which every frame is a key frame. Frames come with
/// their bottom row first, whatever the memory layout; bit rate and audio settings aren't used.
class kxVFWVideoStream : public kxVideoFileStream
{
public:
    /// The codes of the exceptions of Open.
    enum Code : std::uint32_t
    {
        unsupported = 0x80044065,
        badFormat = 0x80044066,
        fileOpen = 0x8004406F,
        noCompressor = 0x80044071
    };

    /// For pixels of 24 bits.
    kxVFWVideoStream();

    /// The record isn't copied: it has to live until Open. Null stands for a record as it is constructed.
    void SetCompressionOptions(const AVICOMPRESSOPTIONS* options) { m_options = options; }
    /// Appends the descriptions that aren't in the list yet.
    static void ListVideoCompressors(std::vector<misc::kxstring>& descriptions);

    /// The writer stays closed after a failure, and when video isn't selected.
    void Open(const misc::kxFileName& file, std::uint32_t streams) override;
    void WriteVideoFrame(const void* frame) override;
    void WriteAudioSamples(const void*, std::int32_t) override {}

private:
    void CreateAviFile(const misc::kxstring& path);

    const AVICOMPRESSOPTIONS* m_options = nullptr;
};

misc::kxAutoPointer<kxVideoStream> CreateVFWVideoStream();

} // namespace kxVideo
