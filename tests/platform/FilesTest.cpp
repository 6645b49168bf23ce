/*
 * Checks that a lock on a file belongs to the process that opened it: a forked child may close its
 * copy without freeing the lock.
 */
#include "platform/Files.h"

#include "support/Processes.h"

#include <csignal>
#include <cstring>

using platform::File;

TEST(File, BelongsToTheProcessThatOpenedIt)
{
    char path[] = "/tmp/file-XXXXXX";
    close(mkstemp(path));
    const auto open = [name = std::wstring(path, path + std::strlen(path))](File& file)
    { return file.Open(name, {.write = true}, File::Others::StayOut); };
    File file, other;
    ASSERT_TRUE(open(file));
    EXPECT_TRUE(file.IsOwn());

    const auto closeIt = [&]
    {
        EXPECT_FALSE(file.IsOwn());
        EXPECT_TRUE(file.Close());
    };
    EXPECT_EQ(support::WaitFor(support::Fork(closeIt)), 0);
    EXPECT_FALSE(open(other)) << "the child took the lock away";

    // The child sleeps with its inherited copy still open, which must not keep the lock once the
    // parent has closed the file.
    const pid_t child = support::Fork(pause);
    EXPECT_TRUE(file.Close());
    EXPECT_TRUE(open(other)) << "the child keeps the lock";
    kill(child, SIGKILL);
    support::WaitFor(child);
    std::filesystem::remove(path);
}
