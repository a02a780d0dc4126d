#include "pal/files_of_run.h"

#include <array>
#include <filesystem>
#include <string>
#include <sys/mman.h>
#include <unistd.h>

#include "runtime/utf8.h"
#include "runtime/ZrString.h"

namespace
{

int notes = -1; // the names of each file and its drawing, in memory that forked processes share

std::string allNotes()
{
    std::string all;
    std::array<char, 4096> bytes;
    for (ssize_t count; (count = pread(notes, bytes.data(), bytes.size(), std::ssize(all))) > 0;)
        all.append(bytes.data(), static_cast<std::size_t>(count));
    return all;
}

// As one process wrote them, and another one may from elsewhere.
std::string wholeName(const ZrString& file)
{
    std::error_code none;
    const std::filesystem::path path = zr::toUtf8(file);
    const std::string whole = std::filesystem::weakly_canonical(path, none).string();
    return none ? path.string() : whole;
}

// Empty: nothing was noted of it.
std::string drawingOf(const std::string& file)
{
    const std::string key = file + '\0', all = allNotes();
    std::string drawing;
    for (std::size_t at = 0; at < all.size();) { // the last one counts
        const std::size_t middle = all.find('\0', at) + 1, end = all.find('\0', middle);
        if (all.compare(at, middle - at, key) == 0)
            drawing = all.substr(middle, end - middle);
        at = end + 1;
    }
    return drawing;
}

} // namespace

void zr::shareFilesOfRun()
{
    if (notes < 0)
        notes = memfd_create("files", MFD_CLOEXEC);
}

ZrString zr::otherDrawingOfFile(const ZrString& file, const ZrString& drawing)
{
    const std::string other = drawingOf(wholeName(file));
    return other == wholeName(drawing) ? ZrString() : fromUtf8(other);
}

void zr::noteFileOfRun(const ZrString& file, const ZrString& drawing)
{
    shareFilesOfRun();
    const std::string name = wholeName(file), of = wholeName(drawing), note = name + '\0' + of + '\0';
    if (drawingOf(name) != of)
        (void)!pwrite(notes, note.data(), note.size(), std::ssize(allNotes()));
}
