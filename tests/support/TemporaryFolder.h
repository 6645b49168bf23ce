#pragma once

#include "misc/text/kxstring.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

/// A folder of the test's own that goes with it.
class TemporaryFolder
{
public:
    TemporaryFolder()
    {
        std::string name = testing::TempDir() + "kxtestXXXXXX";
        m_path = mkdtemp(name.data());
    }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;
    ~TemporaryFolder()
    {
        std::error_code ignored;
        std::filesystem::remove_all(m_path, ignored);
    }

    /// Of the folder itself or of something in it.
    std::filesystem::path Native(const std::string& name = {}) const { return name.empty() ? m_path : m_path / name; }
    /// The same as a path text of the library.
    misc::kxstring operator()(const std::string& name = {}) const
    {
        return platform::FromNativePath(Native(name).native());
    }

    void Write(const std::string& name, const std::string& bytes) const
    {
        std::filesystem::create_directories(Native(name).parent_path());
        std::ofstream(Native(name), std::ios::binary) << bytes;
    }
    std::string Read(const std::string& name) const
    {
        // What it holds now: one that grows faster than it is read would never end.
        std::string bytes(std::filesystem::file_size(Native(name)), '\0');
        std::ifstream(Native(name), std::ios::binary).read(bytes.data(), std::streamsize(bytes.size()));
        return bytes;
    }

private:
    std::filesystem::path m_path;
};
