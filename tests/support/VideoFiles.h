/*
 * Runs ffprobe and ffmpeg on finished files so that tests can compare streams and single pixels,
 * and makes writing fail on purpose. DecodedVideo keeps all frames in memory as one run of PPM
 * images and finds a pixel by its offset. SmallDisk and MissingLibrary change the state of the
 * whole process and undo it when they are destroyed, the latter through the dlopen defined at the
 * end.
 */
#pragma once

#include <gtest/gtest.h>

#include <dlfcn.h>
#include <sys/resource.h>

#include <array>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <string>

/// Video files as another program sees them, and the troubles of writing one.
namespace support
{

inline std::string ReadOutputOf(const std::string& command)
{
    std::string output;
    FILE* pipe = popen(command.c_str(), "r");
    char block[65536];
    while (const std::size_t count = std::fread(block, 1, sizeof block, pipe))
        output.append(block, count);
    // A failing command fails the test, but its output is still returned.
    EXPECT_EQ(pclose(pipe), 0) << command;
    return output;
}

/// The fields of each stream, separated by commas, a line a stream.
inline std::string ProbeStreams(const std::filesystem::path& file, const std::string& fields)
{
    return ReadOutputOf("ffprobe -v error -of csv=p=0 -show_entries stream=" + fields + " 'file:" + file.string() +
                        "'");
}

class DecodedVideo
{
public:
    using Rgb = std::array<int, 3>;

    explicit DecodedVideo(const std::filesystem::path& file)
        : m_frames(ReadOutputOf("ffmpeg -v error -nostdin -xerror -threads 1 -i 'file:" + file.string() +
                                "' -fps_mode passthrough -c:v ppm -pix_fmt rgb24 -f image2pipe -"))
    {
        if (std::sscanf(m_frames.substr(0, 32).c_str(), "P6 %d %d", &width, &height) != 2)
            return;
        // Every frame has the same header and size. For 64 x 48 the header takes 13 bytes and a
        // frame 13 + 9216 = 9229. If no header was read, frameCount stays 0.
        m_headerSize = m_frames.find("\n255\n") + 5;
        m_frameSize = m_headerSize + std::size_t{3} * width * height;
        frameCount = static_cast<int>(m_frames.size() / m_frameSize);
    }

    /// From the upper left corner.
    testing::AssertionResult Shows(int frame, int x, int y, const Rgb& color, int tolerance) const
    {
        const std::size_t offset = frame * m_frameSize + m_headerSize + 3 * (y * width + x);
        // Bytes above 127 would be negative as plain char, hence the cast. A frame past the end
        // makes at() throw.
        for (std::size_t channel = 0; channel < color.size(); ++channel)
            if (const int value = static_cast<unsigned char>(m_frames.at(offset + channel));
                std::abs(value - color[channel]) > tolerance)
                return testing::AssertionFailure() << "frame " << frame << " at " << x << ", " << y << " has " << value
                                                   << " in channel " << channel << ", not " << color[channel];
        return testing::AssertionSuccess();
    }

    int width = 0;
    int height = 0;
    int frameCount = 0;

private:
    std::string m_frames;
    std::size_t m_headerSize = 0;
    std::size_t m_frameSize = 0;
};

/// While it lives, no file of this process grows beyond the size.
class SmallDisk
{
public:
    // Ignoring the signal lets a write beyond the limit fail with an error; by default it would
    // end the process.
    explicit SmallDisk(rlim_t size) : m_handler(std::signal(SIGXFSZ, SIG_IGN))
    {
        getrlimit(RLIMIT_FSIZE, &m_limit);
        // Only the soft limit is lowered, so the destructor may raise it again without privileges.
        const rlimit small{size, m_limit.rlim_max};
        setrlimit(RLIMIT_FSIZE, &small);
    }
    ~SmallDisk()
    {
        setrlimit(RLIMIT_FSIZE, &m_limit);
        std::signal(SIGXFSZ, m_handler);
    }

private:
    void (*m_handler)(int);
    rlimit m_limit{};
};

/// While it lives, libraries whose names begin like this can't be opened.
struct MissingLibrary
{
    // Keeps a view, so the name's characters must outlive this object.
    explicit MissingLibrary(std::string_view name) { hidden = name; }
    ~MissingLibrary() { hidden = {}; }

    static inline std::string_view hidden;
};

} // namespace support

extern "C" [[gnu::used]] inline void* dlopen(const char* file, int mode) noexcept
{
    const std::string_view hidden = support::MissingLibrary::hidden;
    // The name is compared as the caller wrote it, so a full path doesn't match a bare library
    // name. A null file, which stands for the program itself, goes through.
    const bool isHidden = file && !hidden.empty() && std::string_view(file).starts_with(hidden);
    const auto open = reinterpret_cast<void* (*)(const char*, int)>(dlsym(RTLD_NEXT, "dlopen"));
    return open(isHidden ? "/nowhere/missing.so" : file, mode);
}
