/*
 * Gives byte files one interface, whether they lie on disk, in memory or are the standard output.
 * A file in memory keeps all its blocks, while one on disk has a single block in a window that is
 * written back when another block is needed, on truncation and on closing. read and write first
 * try the block used last and go to readBlocks or writeBlocks only when the bytes aren't together
 * there. The destructor writes nothing back, so a file has to end with close, which also deletes
 * the object.
 */
#include "database/classic_files.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>
#include <cwchar>
#include <string>
#include <vector>

#include "pal/FileSystem.h"
#include "runtime/encoded_text.h"
#include "runtime/utf8.h"
#include "runtime/ZrString.h"

namespace
{

// Undo reads a file from its end, in steps of a few bytes. Whole blocks make both ways cheap.
constexpr long long blockSize = 256 * 1024;

// Scratch files that keep their names go with the program at the latest.
struct Leftovers {
    // Unlinked by a static object's destructor, so this happens at a normal exit but not after an
    // abort.
    std::vector<std::string> paths;
    ~Leftovers()
    {
        for (const std::string& path : paths)
            ::unlink(path.c_str());
    }
} leftovers;

struct Descriptor {
    int number = -1;
    ~Descriptor()
    {
        // Leaves -1 and the three standard streams alone, so the descriptor of stdOut is not
        // closed here.
        if (number > STDERR_FILENO)
            ::close(number);
    }
};

} // namespace

struct AFILE::Imp {
    Descriptor file; // none: all blocks stay in memory
    ZrString path;
    // appends moves every write to the end of the file; streams sends the bytes straight to the
    // descriptor, past all blocks.
    bool canRead = true, canWrite = true, appends = false, streams = false;

    std::vector<std::unique_ptr<char[]>> blocks; // in memory
    std::unique_ptr<char[]> window;              // on disk: the one block at hand
    long long windowBlock = -1, windowFilled = 0;
    // The window holds bytes that the disk doesn't have yet, so it must be flushed before it is
    // reused.
    bool windowChanged = false;

    char* atHand = nullptr; // the block that was used last
    // -1 means no block. Converted to unsigned in together, it matches no real block number.
    long long numberAtHand = -1;

    // The position may lie past the size after a seek. The size counts bytes that are still in the
    // window, so the file on disk can be shorter for a while.
    long long position = 0, size = 0;
    bool metEnd = false, failed = false;

    bool inMemory() const { return file.number < 0; }

    bool flush()
    {
        if (!windowChanged)
            return true;
        // Cleared before the writing, so a block that fails is not tried again; the failure stays
        // in failed.
        windowChanged = false;
        const long long start = windowBlock * blockSize;
        // Stops at the end of the file, or the last block would pad it. With a size of 300000,
        // block 1 starts at 262144 and has 37856 bytes.
        const long long length = std::min(blockSize, size - start);
        for (long long done = 0; done < length;) {
            const ssize_t step =
                streams
                    ? ::write(file.number, window.get() + done, std::size_t(length - done))
                    : ::pwrite(file.number, window.get() + done, std::size_t(length - done), start + done);
            if (step <= 0) {
                failed = true;
                return false;
            }
            // The system may take fewer bytes than offered, so the loop goes on from where it
            // stopped.
            done += step;
        }
        return true;
    }

    // The bytes at the position, when that many lie together in the block at hand; else null. Undo writes and
    // reads millions of numbers one by one.
    char* together(std::size_t length) const
    {
        constexpr auto room = static_cast<std::size_t>(blockSize);
        const auto at = static_cast<std::size_t>(position);
        const bool isAtHand = at / room == static_cast<std::size_t>(numberAtHand);
        // At position 262140, 4 bytes still fit into block 0, but 8 would pass its end at 262144
        // and give null.
        return isAtHand && at % room + length <= room ? atHand + at % room : nullptr;
    }

    char* block(long long number)
    {
        if (number != numberAtHand) {
            atHand = find(number);
            numberAtHand = number;
        }
        return atHand;
    }

    char* find(long long number)
    {
        if (inMemory()) {
            // Fills up with zeroed blocks as far as the number asked for. Growing the vector moves
            // only the pointers, so atHand stays valid.
            while (static_cast<long long>(blocks.size()) <= number)
                blocks.push_back(std::make_unique<char[]>(blockSize));
            return blocks[static_cast<std::size_t>(number)].get();
        }
        // Has to come before windowBlock changes, because flush takes the place on disk from it.
        flush();
        if (!window)
            window = std::make_unique_for_overwrite<char[]>(blockSize);
        windowBlock = number;
        const long long start = number * blockSize;
        for (long long have = 0; start + have < size && have < blockSize;) {
            const ssize_t step =
                ::pread(file.number, window.get() + have, std::size_t(blockSize - have), start + have);
            // A file that is shorter on disk than size expects reads as zeros; only a real error
            // sets failed.
            if (step <= 0) {
                std::memset(window.get() + have, 0, std::size_t(blockSize - have));
                failed = failed || step < 0;
                break;
            }
            have += step;
        }
        return window.get();
    }

    // Across blocks, or in another one than before. Apart, because numbers that lie together need none of it.
    [[gnu::noinline]] std::size_t readBlocks(char* to, long long length)
    {
        // The length must not pass the end of the file, which read sees to. From position 262140,
        // 10 bytes come as 4 from block 0 and 6 from block 1.
        for (long long done = 0; done < length;) {
            const long long offset = position % blockSize;
            const long long step = std::min(length - done, blockSize - offset);
            std::memcpy(to + done, block(position / blockSize) + offset, std::size_t(step));
            position += step;
            done += step;
        }
        return static_cast<std::size_t>(length);
    }
    [[gnu::noinline]] std::size_t writeBlocks(const char* from, long long length)
    {
        for (long long done = 0; done < length;) {
            const long long offset = position % blockSize;
            const long long step = std::min(length - done, blockSize - offset);
            char* const to = block(position / blockSize);
            if (failed) // the block before this one didn't reach the disk
                return static_cast<std::size_t>(done);
            std::memcpy(to + offset, from + done, std::size_t(step));
            // Set again in each round, because block() may have flushed the window and cleared it.
            windowChanged = !inMemory();
            position += step;
            // Must grow before the next call of block(), since flush writes no further than size.
            size = std::max(size, position);
            done += step;
        }
        return static_cast<std::size_t>(length);
    }
};

AFILE::AFILE(std::unique_ptr<Imp> imp) : m(std::move(imp)) {}
// Defined here, where Imp is complete, as the unique_ptr needs that to delete it.
AFILE::~AFILE() = default;

AFILE* AFILE::open(const wchar_t* path, const wchar_t* mode)
{
    return open(path, mode, 0);
}

AFILE* AFILE::openUnlinked(const wchar_t* path, const wchar_t* mode)
{
    // O_NOFOLLOW makes the opening fail when the last part of the path is a symbolic link.
    return open(path, mode, O_NOFOLLOW);
}

AFILE* AFILE::open(const wchar_t* path, const wchar_t* mode, int flags)
{
    if (!path || !*path || !mode)
        return nullptr;
    const bool both = std::wcschr(mode, L'+');
    auto imp = std::make_unique<Imp>();
    imp->path = path;
    // Left to write() instead of O_APPEND, with which pwrite on Linux ignores its offset.
    imp->appends = *mode == L'a';
    imp->canRead = *mode == L'r' || both;
    imp->canWrite = *mode != L'r' || both;
    flags |= O_CLOEXEC | (*mode == L'w' ? O_TRUNC : 0);
    // Writing modes open for reading too, even when canRead is false, because find has to load a
    // block before part of it changes. O_NONBLOCK keeps the opening of a pipe without a writer
    // from waiting; the check below then refuses it.
    flags |= !imp->canWrite ? O_RDONLY | O_NONBLOCK : O_RDWR | (*mode == L'r' ? 0 : O_CREAT);
    imp->file.number = ::open(zr::toUtf8(path).c_str(), flags, 0666);
    struct stat facts;
    if (imp->file.number < 0 || ::fstat(imp->file.number, &facts) || S_ISDIR(facts.st_mode) ||
        (!imp->canWrite && !S_ISREG(facts.st_mode))) // pipes and devices may never end
        return nullptr;
    imp->size = facts.st_size;
    auto* const file = new AFILE(std::move(imp));
    // Only the exact mode "r" means text; "rb" and "r+" get the bytes as they are.
    if (std::wcscmp(mode, L"r") == 0)
        file->readAsUtf8();
    return file;
}

// Editors offer "Unicode", which is UTF-16. Such a text is read from memory.
void AFILE::readAsUtf8()
{
    char mark[2] = {};
    read(mark, sizeof mark);
    rewind();
    // A file of fewer than two bytes leaves zeros in mark and so counts as unmarked. Unmarked
    // files stay on disk, back at their start.
    if (const std::string_view begin(mark, sizeof mark); begin != "\xFF\xFE" && begin != "\xFE\xFF")
        return;
    std::string bytes(static_cast<std::size_t>(size()), '\0');
    bytes.resize(read(bytes.data(), bytes.size()));
    auto text = std::make_unique<Imp>();
    text->path = path();
    // Destroys the former Imp and closes its descriptor, so the path and the bytes have to be
    // taken before.
    m = std::move(text);
    bytes = zr::toUtf8(zr::decodedText(bytes));
    write(bytes.data(), bytes.size());
    rewind();
    // Only now, as write() above needs the permission. From here on, size() is the length of the
    // UTF-8 text.
    m->canWrite = false;
}

AFILE* AFILE::stdOut()
{
    static AFILE* const out = [] {
        auto imp = std::make_unique<Imp>();
        imp->file.number = STDOUT_FILENO;
        imp->canRead = false;
        imp->streams = true;
        return new AFILE(std::move(imp));
    }();
    return out;
}

int AFILE::close()
{
    bool good = m->inMemory() || m->flush();
    // flush reports on the last block alone; failed also tells of earlier ones, unless clearStatus
    // has run since.
    good = good && !m->failed;
    if (!m->streams)
        delete this;
    return good ? 0 : AEOF;
}

std::size_t AFILE::read(void* bytes, std::size_t size)
{
    if (!m->canRead || size == 0)
        return 0;
    const auto wanted = static_cast<long long>(size);
    // A position past the end gives 0, not a negative count. With 10 bytes left and 20 wanted, 10
    // are read and metEnd is set; reading exactly 10 doesn't set it.
    const long long here = std::clamp(m->size - m->position, 0LL, wanted);
    m->metEnd = m->metEnd || here < wanted;
    if (const char* const from = m->together(static_cast<std::size_t>(here))) {
        std::memcpy(bytes, from, static_cast<std::size_t>(here));
        m->position += here;
        return static_cast<std::size_t>(here);
    }
    return m->readBlocks(static_cast<char*>(bytes), here);
}

std::size_t AFILE::write(const void* bytes, std::size_t size)
{
    // After a failure nothing more is written until clearStatus or rewind.
    if (!m->canWrite || m->failed)
        return 0;
    if (m->streams)
        return static_cast<std::size_t>(std::max<ssize_t>(::write(m->file.number, bytes, size), 0));
    if (m->appends)
        m->position = m->size;
    const auto length = static_cast<long long>(size);
    if (char* const to = m->together(size)) {
        std::memcpy(to, bytes, size);
        m->windowChanged = !m->inMemory();
        m->position += length;
        m->size = std::max(m->size, m->position);
        return size;
    }
    return m->writeBlocks(static_cast<const char*>(bytes), length);
}

bool AFILE::seek(long long position)
{
    if (position < 0 || m->streams)
        return false;
    // May lie past the end; the size changes only with a write. Unlike rewind, this leaves failed
    // as it is.
    m->position = position;
    m->metEnd = false;
    return true;
}

long long AFILE::tell() const
{
    return m->position;
}
long long AFILE::size() const
{
    return m->size;
}

void AFILE::truncate(long long size)
{
    // Only shortens; a larger size changes nothing.
    if (size >= m->size || size < 0)
        return;
    // Rounds up, so the block that the new end falls into is kept: 300000 bytes need 2 blocks.
    const long long blocks = (size + blockSize - 1) / blockSize;
    // The block at hand may be released or go out of date below, so the next access has to look it
    // up again.
    m->numberAtHand = -1;
    if (m->inMemory()) {
        m->blocks.resize(static_cast<std::size_t>(blocks));
    } else {
        // Saves changes in front of the cut before the window is given up.
        m->flush();
        m->windowBlock = -1;
        // ftruncate stands first in the condition, so it runs even if failed was set before.
        m->failed = ::ftruncate(m->file.number, size) != 0 || m->failed;
    }
    m->size = size;
    m->position = std::min(m->position, size);
}

void AFILE::rewind()
{
    m->position = 0;
    clearStatus();
}

bool AFILE::atEnd() const
{
    return m->metEnd;
}
bool AFILE::hasError() const
{
    return m->failed;
}
void AFILE::clearStatus()
{
    m->metEnd = m->failed = false;
}
const ZrString& AFILE::path() const
{
    return m->path;
}

std::time_t AFILE::modified() const
{
    struct stat facts;
    return !m->inMemory() && ::fstat(m->file.number, &facts) == 0 ? facts.st_mtime : 0;
}

AFILE* openTempFileInMemory(const wchar_t*, bool)
{
    // An Imp without a descriptor is a file in memory, readable and writable. Both arguments are
    // ignored.
    return new AFILE(std::make_unique<AFILE::Imp>());
}

AFILE* openTempFileOnDisk(const wchar_t* prefix, const wchar_t* folder, bool, bool, bool keepName)
{
    const ZrString place =
        folder && *folder ? ZrString(folder) : Quenlark::Zorvexa::PAL::FileSystem::temp_directory_path();
    std::string path = zr::toUtf8(place + L"/" + prefix + L"XXXXXX");
    auto imp = std::make_unique<AFILE::Imp>();
    // Replaces the six X in path with a unique ending, so path is the real name from here on.
    imp->file.number = ::mkostemp(path.data(), O_CLOEXEC);
    if (imp->file.number < 0)
        return nullptr;
    // Without keepName the name goes at once, while the file lives on until its descriptor is
    // closed. Its path stays empty, which cfunlink relies on.
    if (keepName) {
        imp->path = zr::fromUtf8(path);
        leftovers.paths.push_back(path);
    } else {
        ::unlink(path.c_str());
    }
    return new AFILE(std::move(imp));
}

int cfclose(AFILE* file)
{
    return file ? file->close() : AEOF;
}
int afclose(AFILE* file)
{
    return cfclose(file);
}

int cfunlink(AFILE* file)
{
    if (!file)
        return AEOF;
    // A copy, because close deletes the object that holds the path.
    const ZrString path = file->path();
    const int closed = file->close();
    return path.empty() ? closed : cfunlink(path.c_str());
}

int cfunlink(const wchar_t* path)
{
    return ::unlink(zr::toUtf8(path).c_str());
}
std::time_t fmodtime(AFILE* file)
{
    return file ? file->modified() : 0;
}
