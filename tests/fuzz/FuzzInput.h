#pragma once

#include "cadcam/serialize/BinaryVersion.h"
#include "misc/errors/kxException.h"
#include "misc/streams/kxMemoryIOStream.h"

#include <cstddef>
#include <cstdint>
#include <cstdlib>

/// A stored stream as the fuzzer makes it up. Four bytes choose the version, the switches of the
/// layout and which record is read; the others are the content.
struct FuzzInput
{
    static constexpr std::size_t headerSize = 4;

    FuzzInput(const std::uint8_t* data, std::size_t size)
        : version(cadcam::oldestBinaryVersion +
                  (data[0] | data[1] << 8) % (cadcam::newestBinaryVersion - cadcam::oldestBinaryVersion + 1)),
          shortLayout(data[2] & 1), wideCharacters(data[2] & 2), longSizes(data[2] & 4), choice(data[3])
    {
        stream.Write(data + headerSize, size - headerSize);
        stream.SetPosition(0);
    }

    std::uint32_t version;
    bool shortLayout;
    bool wideCharacters;
    bool longSizes;
    unsigned choice;
    misc::kxMemoryIOStream stream;
};

/// Reading may end in an exception of the library, and in no other way but success.
template <class Read>
int FuzzReader(const std::uint8_t* data, std::size_t size, const Read& read)
{
    if (size < FuzzInput::headerSize)
        return 0;
    FuzzInput input(data, size);
    try
    {
        read(input);
    }
    catch (const misc::kxException&)
    {
    }
    return 0;
}

/// For what must work with any object that was read.
template <class Use>
void MustSucceed(const Use& use)
{
    try
    {
        use();
    }
    catch (const misc::kxException&)
    {
        std::abort();
    }
}
