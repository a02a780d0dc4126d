/*
 * Reads, looks up and changes a file of sections while keeping its lines as they stand. open()
 * holds one file in memory and reads it again when the path or the state on disk differs. Changes
 * are made in m_sections first and then reach the disk, through append() when they only add to the
 * end, else through write(), which replaces the whole file. Both note the new state afterwards, so
 * that our own change doesn't cause another read.
 */
#include "winemu/src/ini_file.h"

#include "pal/FileSystem.h"
#include "runtime/fold.h"
#include "runtime/trimmed.h"
#include "runtime/utf8.h"

#include <algorithm>
#include <fstream>
#include <sys/stat.h>
#include <utility>

namespace zr
{
namespace
{
constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

std::wstring wide(std::string_view text)
{
    return std::wstring(fromUtf8(zr::trimmed(text)));
}

IniFile::Entry entryOf(std::string_view line)
{
    IniFile::Entry entry{{}, {}, std::string(line)};
    const std::string_view plain = zr::trimmed(line);
    const std::size_t equals = plain.find('=');
    // A remark or a line without an equals sign keeps only its text; the empty key marks it as no
    // value.
    if (plain.starts_with(';') || equals == plain.npos)
        return entry;
    std::string_view value = zr::trimmed(plain.substr(equals + 1));
    // The size test keeps a lone quote from counting as both the opening and the closing one.
    if (value.size() > 1 && (value.front() == '"' || value.front() == '\'') && value.back() == value.front())
        value = value.substr(1, value.size() - 2); // quotes keep blanks at the ends
    entry.key = wide(plain.substr(0, equals));
    entry.value = std::wstring(fromUtf8(value));
    return entry;
}

// Blanks at the ends need quotes, and so does a text that has quotes there itself.
IniFile::Entry newEntry(const wchar_t* key, const wchar_t* value)
{
    const std::string text = toUtf8(value);
    // entryOf takes off one pair of quotes, so a value that is itself "a" in quotes is written
    // with two pairs and comes back whole.
    const bool needsQuotes = zr::trimmed(text).size() != text.size() ||
                             (!text.empty() && (text.front() == '"' || text.front() == '\''));
    return {key, value, toUtf8(key) + '=' + (needsQuotes ? '"' + text + '"' : text)};
}

bool isSame(const std::wstring& a, const wchar_t* b)
{
    return compareFolded(a.c_str(), b) == 0;
}

// New keys go before the blank lines that part a section from the next.
auto endOfValues(std::vector<IniFile::Entry>& entries)
{
    const auto last = std::find_if(entries.rbegin(), entries.rend(), [](const IniFile::Entry& entry) {
        return !zr::trimmed(entry.line).empty();
    });
    // base() points just behind the last line that isn't blank. If there is none it is the
    // beginning, so the key lands right under the header.
    return last.base();
}
} // namespace

IniFile& IniFile::open(const ZrString& path)
{
    // Allocated once and not deleted, so it can still be used while other statics are destroyed.
    // As there is one object, opening another path replaces what earlier references and pointers
    // saw.
    static IniFile& file = *new IniFile;
    if (file.m_path != path || !file.isCurrent()) {
        file.m_path = path;
        file.read();
    }
    return file;
}

IniFile::State IniFile::stateOnDisk() const
{
    struct stat status;
    if (stat(toUtf8(m_path).c_str(), &status) != 0)
        return {};
    // Inode, size and time together also notice a file that was replaced by another of equal size.
    return {status.st_ino, status.st_size, status.st_mtim};
}

bool IniFile::isCurrent() const
{
    const State now = stateOnDisk();
    return now.file == m_state.file && now.size == m_state.size &&
           now.written.tv_sec == m_state.written.tv_sec && now.written.tv_nsec == m_state.written.tv_nsec;
}

void IniFile::read()
{
    // Taken before the bytes are read: a change in between then shows as a difference at the next
    // open. The other order would hide it.
    m_state = stateOnDisk();
    // The first section stands for the lines before any header. It must exist, as find() starts
    // behind it and entries are added to back().
    m_sections.assign(1, {});
    std::string bytes;
    readFile(m_path, bytes);
    m_lastLineIsOpen = !bytes.empty() && bytes.back() != '\n';
    std::string_view rest = bytes;
    // With the mark left in place, a header on the first line wouldn't start with a bracket.
    if (rest.starts_with(ByteOrderMark))
        rest.remove_prefix(ByteOrderMark.size());
    while (!rest.empty()) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        // The last line may lack its line feed, and the step must not pass the end: for "a=1" it
        // is 3, not 4.
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        const std::string_view plain = zr::trimmed(line);
        // For "[abc]" the closing bracket is at 4, so 3 characters are taken from 1 on. Without
        // one, the rest of the line is the name.
        if (plain.starts_with('['))
            m_sections.push_back({wide(plain.substr(1, plain.rfind(']') - 1)), std::string(line), {}});
        else
            m_sections.back().entries.push_back(entryOf(line));
    }
}

IniFile::Section* IniFile::find(const wchar_t* section)
{
    const auto found = std::find_if(m_sections.begin() + 1, m_sections.end(),
                                    [=](const Section& each) { return isSame(each.name, section); });
    return found == m_sections.end() ? nullptr : &*found;
}

IniFile::Entry* IniFile::find(const wchar_t* section, const wchar_t* key)
{
    Section* place = find(section);
    // An empty key would match the first remark or blank line.
    if (!place || !*key)
        return nullptr;
    const auto found = std::find_if(place->entries.begin(), place->entries.end(),
                                    [=](const Entry& entry) { return isSame(entry.key, key); });
    return found == place->entries.end() ? nullptr : &*found;
}

bool IniFile::write()
{
    const bool isWritten = replaceFile(m_path, [this](const auto& writeBytes) {
        const auto writeLine = [&](const std::string& line) { return writeBytes(line) && writeBytes("\n"); };
        for (const Section& section : m_sections) {
            // The front section has no header to write.
            if (&section != &m_sections.front() && !writeLine(section.line))
                return false;
            for (const Entry& entry : section.entries) {
                if (!writeLine(entry.line))
                    return false;
            }
        }
        return true;
    });
    // Each line was written with a line feed, including one that lacked it before.
    m_lastLineIsOpen = false;
    m_state = isWritten ? stateOnDisk() : State{}; // else it is read again
    return isWritten;
}

// What only adds to the end needs no new file.
bool IniFile::append(const std::string& lines)
{
    std::ofstream file(toUtf8(m_path), std::ios::app | std::ios::binary);
    // Without this line feed a new key would run into the last line, as in "a=1b=2".
    file << (std::exchange(m_lastLineIsOpen, false) ? "\n" : "") << lines;
    // Closing brings the buffered bytes to the file, so the state taken next has the final size.
    file.close();
    m_state = file ? stateOnDisk() : State{};
    return !file.fail();
}

bool IniFile::set(const wchar_t* section, const wchar_t* key, const wchar_t* value)
{
    const Entry entry = newEntry(key, value);
    if (Entry* old = find(section, key)) {
        // An equal line needs no write, which saves replacing the file for a value that is already
        // there.
        if (old->line == entry.line)
            return true;
        *old = entry;
        return write();
    }
    Section* place = find(section);
    if (!place) {
        m_sections.push_back({section, '[' + toUtf8(section) + ']', {entry}});
        return append(m_sections.back().line + '\n' + entry.line + '\n');
    }
    const auto end = endOfValues(place->entries);
    // Worked out before the insert, which makes the iterators unusable. Blank lines after the last
    // value also rule out appending, as the key goes before them.
    const bool isLast = place == &m_sections.back() && end == place->entries.end();
    place->entries.insert(end, entry);
    return isLast ? append(entry.line + '\n') : write();
}

bool IniFile::removeKey(const wchar_t* section, const wchar_t* key)
{
    Section* place = find(section);
    // Written only if something was erased; a missing section or key counts as success. Repeated
    // keys all go at once.
    return !place ||
           std::erase_if(place->entries, [=](const Entry& entry) { return isSame(entry.key, key); }) == 0 ||
           write();
}

bool IniFile::removeSection(const wchar_t* section)
{
    const Section* place = find(section);
    if (!place)
        return true;
    // The pointer's distance from the start of the vector is the index. Remarks and blank lines of
    // the section go with it.
    m_sections.erase(m_sections.begin() + (place - m_sections.data()));
    return write();
}
} // namespace zr
