/*
 * Reads palette text files into books of named colours, and looks up books and colours by name.
 * readColourBooks splits the folder list, palettesIn lists the files of one folder, and readBook
 * parses a file with readColour for its single lines. A file or line that doesn't parse gives an
 * empty optional and is passed over, so the caller gets fewer books rather than an error.
 */
#include "gi/colour_books.h"

#include <algorithm>
#include <filesystem>
#include <sstream>
#include <string>

#include "pal/FileSystem.h"
#include "runtime/trimmed.h"
#include "runtime/utf8.h"

namespace
{
constexpr std::string_view firstLine = "GIMP Palette", nameMark = "Name:";

// "255 128 0   Signal orange"
std::optional<ZrCmColor> readColour(const std::string& line, const ZrString& book)
{
    std::istringstream text(line);
    int parts[3] = {};
    std::string name;
    if (!(text >> parts[0] >> parts[1] >> parts[2]) ||
        std::ranges::any_of(parts, [](int part) { return part < 0 || part > 255; }))
        return {};
    std::getline(text, name);
    name = zr::trimmed(name);
    if (name.empty()) // nobody could ask for it
        return {};
    ZrCmColor colour;
    // The value has to come before the names, because setting a value takes the names away.
    colour.setRGB(static_cast<std::uint8_t>(parts[0]), static_cast<std::uint8_t>(parts[1]),
                  static_cast<std::uint8_t>(parts[2]));
    colour.setNames(book, zr::fromUtf8(name));
    return colour;
}

std::optional<ColourBook> readBook(const std::filesystem::path& file)
{
    std::string bytes, line;
    if (!zr::readFile(zr::fromUtf8(file.string()), bytes))
        return {};
    std::istringstream lines(bytes);
    if (!std::getline(lines, line) || zr::trimmed(line) != firstLine)
        return {};
    ColourBook book{zr::fromUtf8(file.stem().string()), {}};
    while (std::getline(lines, line)) {
        // A name counts only before the first colour, since each colour stores the book's name as
        // it is read. A later name line goes to readColour, which finds no number in it and drops
        // it.
        if (line.starts_with(nameMark) && book.colours.empty()) {
            if (const std::string name{zr::trimmed(line.substr(nameMark.size()))}; !name.empty())
                book.name = zr::fromUtf8(name);
        } else if (const auto colour = readColour(line, book.name)) {
            book.colours.push_back(*colour);
        }
    }
    return book.colours.empty() ? std::nullopt : std::optional(std::move(book));
}

std::vector<std::filesystem::path> palettesIn(const std::string& folder)
{
    std::vector<std::filesystem::path> files;
    std::error_code problem;
    // With the error code a missing or unreadable folder ends the loop instead of throwing, and
    // the files found until then remain.
    for (std::filesystem::directory_iterator each(folder, problem), end; !problem && each != end;
         each.increment(problem))
        if (each->path().extension() == ".gpl")
            files.push_back(each->path());
    // Directories are listed in no fixed order; sorting settles which of two books with one name
    // comes first.
    std::ranges::sort(files);
    return files;
}
} // namespace

// The pointer leads into the vector, so it holds only until the book's colours are changed or the
// book goes away.
const ZrCmColor* ColourBook::find(const ZrString& colour) const
{
    const auto found = std::ranges::find_if(
        colours, [&](const ZrCmColor& each) { return each.colorName().equalsNoCase(colour); });
    return found == colours.end() ? nullptr : &*found;
}

const ColourBook* findColourBook(const std::vector<ColourBook>& books, const ZrString& name)
{
    const auto found =
        std::ranges::find_if(books, [&](const ColourBook& each) { return each.name.equalsNoCase(name); });
    return found == books.end() ? nullptr : &*found;
}

std::vector<ColourBook> readColourBooks(const ZrString& folders)
{
    std::vector<ColourBook> books;
    std::istringstream list(zr::toUtf8(folders));
    for (std::string folder; std::getline(list, folder, ';');)
        for (const std::filesystem::path& file : palettesIn(std::string(zr::trimmed(folder))))
            if (auto book = readBook(file); book && !findColourBook(books, book->name))
                books.push_back(std::move(*book));
    return books;
}
