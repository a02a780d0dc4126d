// An exchange file is a row of groups: a code that says what follows, and a value. Text files have a line for
// each, binary ones the bytes.
#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "database/exchange/others/own_groups.h"
#include "database/exchange/others/program_names.h"
#include "geometry/points.h"
#include "pal/FileIO.h"
#include "runtime/code_pages.h"
#include "runtime/status.h"
#include "runtime/ZrString.h"

namespace zr
{

namespace BlockFlag
{
inline constexpr int Anonymous = 1, HasAttributes = 2, Reference = 4, Overlay = 8;
inline constexpr int Dependent = 16, Found = 32; // of other records, too
} // namespace BlockFlag

inline constexpr int unloadedReference = 71; // in a block: the user doesn't want to see it now

inline constexpr std::string_view binaryHead("Zorvexa Binary DXF\r\n\x1A\0", 22);
std::size_t
binaryHeadOf(std::string_view file); // its length, also with another program's name. 0: it is text
std::string_view binaryProgramOf(std::string_view file); // whose name stands there

inline constexpr int commentCode = 999;
enum class GroupKind : std::uint8_t { Unknown, Text, Handle, Bytes, Real, Bool, Int16, Int32, Int64 };
GroupKind groupKindOf(int code);

struct Group {
    int code = -1;
    GroupKind kind = GroupKind::Unknown;
    union {
        double real = 0;
        std::int64_t integer; // also of a handle
    };
    std::string_view text; // of texts, handles and bytes (in text files these are hexadecimal)
};

// Threads have one each, side by side: none shares a line of the processor's memory with its neighbour.
class alignas(64) GroupReader
{
public:
    explicit GroupReader(std::string_view file);

    // False at the end, and where the file is damaged.
    bool next(Group& group);
    bool isDamaged() const { return m_damaged; }
    void useNames(const ProgramNames& names) { m_names = names; } // whose classes become this program's
    // Of a damaged text file, all that can be read. The groups before and after a place that can't aren't
    // whole.
    void passDamage() { m_passesDamage = true; }
    bool hasPassedDamage() { return std::exchange(m_hasPassed, false); } // since it was asked last
    bool isBinary() const { return m_binary; }
    long long
    place() const; // the line, or the byte of a binary file, at which it stands, or the first damage

    std::size_t offset() const { return static_cast<std::size_t>(m_next - m_begin); }
    std::string_view file() const { return {m_begin, m_end}; }
    std::string_view rest() const { return {m_next, m_end}; }
    void moveTo(std::size_t offset);
    // Where the next object from there on seems to begin: values may look like one, at times.
    std::size_t findObject(std::size_t from) const;

private:
    bool nextLine(std::string_view& line);
    template <class T> bool takeNumber(std::string_view& line, T& value, auto... base);
    bool takeNumber(Group& group, GroupKind kind);
    bool nextText(Group& group);
    bool readText(Group& group);
    bool findNextObject();
    bool nextBinary(Group& group);
    template <class T> bool take(T& value);

    const char *m_begin, *m_next, *m_end;
    const char *m_lineOf, *m_valueBefore; // where the last value began, and the one before the next group
    const char* m_damageAt = nullptr;
    bool m_binary;
    bool m_hasShortCodes; // release 12 writes a group's number as one byte
    bool m_isPadded = false;
    char m_lineEnd; // old Macintosh programs write '\r' alone
    bool m_damaged = false;
    bool m_passesDamage = false, m_hasPassed = false;
    std::optional<ProgramNames> m_names;
};

inline constexpr std::uint8_t longCodeFollows = 255; // among short ones
inline constexpr int lastWithCodePage = 25;          // later versions write UTF-8

class GroupWriter
{
public:
    // Decimals of coordinates from 0 to 15; with 16 each comes back as it was. Binary files have no such
    // choice. Characters that the code page lacks are escaped.
    GroupWriter(bool binary, int decimals, int codePage = CodePageId::System)
        : m_buffer(binary ? binaryHead : std::string_view()), m_binary(binary), m_codePage(codePage),
          m_decimals(decimals)
    {
    }

    // For whole objects of that file, which stay in memory until `add` takes them there.
    struct Piece {
    };
    GroupWriter(const GroupWriter& whole, Piece);
    void add(const GroupWriter& piece, std::size_t begin, std::size_t end); // this part of it
    void clear() { m_buffer.clear(); }

    void useNames(const ProgramNames& names, int release); // of another program; before all else
    const std::optional<ProgramNames>& names() const { return m_names; }
    int release() const { return m_release; }        // whose readers know these
    void useShortCodes() { m_hasShortCodes = true; } // in a binary file of release 12
    Zorv::ErrorStatus open(const wchar_t* path);     // without a file all stays in written()
    Zorv::ErrorStatus close();
    std::string_view written() const { return m_buffer; }

    std::string encoded(const ZrString& text);
    void version(std::string_view tag);          // the variable that begins the head
    void codePage(int code);                     // its name, which other programs need to read texts
    void text(int code, std::string_view value); // encoded
    void text(int code, const ZrString& value);
    void real(int code, double value);
    void exact(int code, double value); // however few decimals coordinates have
    void integer(int code, std::int64_t value);
    void handle(int code, std::uint64_t value);
    void endObject(); // so that nothing of it follows where the next one begins
    void point(int code, const ZrGePoint3d& p);
    void point(int code, const ZrGePoint2d& p);
    void bytes(int code, std::span<const unsigned char> all); // in as many groups as it takes
    void copy(const Group& group);                            // of a binary file, but no bytes
    // As comments, which other programs pass over: too much to stand behind the object as its data. Binary
    // files, and those with this program's names, have them as they are.
    template <class Contents> void hidden(const Contents& contents)
    {
        m_isHidden = m_names && !m_binary;
        contents();
        m_isHidden = false;
    }
    // The present object has these whatever its class writes: in their place, or at the end of their part.
    void keep(std::vector<SetAside> groups) { m_kept = std::move(groups); }
    template <class Contents> void section(const char* name, const Contents& contents)
    {
        text(0, "SECTION");
        text(2, name);
        contents();
        text(0, "ENDSEC");
    }

private:
    void real(int code, double value, int decimals);
    // True: others don't know such a group, and it isn't written here.
    template <class T> bool setAside(int code, const T& value);
    const OwnGroup* findUnknown(int code) const;
    bool mayBeUnknown() const { return !m_ownGroups.empty() || !m_ofAllEntities.empty(); }
    void writeSetAside();
    template <class T> T keptOr(int code, const T& value);
    void writeKept(); // of the present part
    void begin(int code);
    // A text file gets both lines at once: appending takes longer than what is appended. Answers where the
    // value belongs.
    char* begin(int code, char* lines);
    void end(const char* lines, char* last);
    void end()
    {
        if (!m_binary)
            m_buffer += '\n';
        if (m_buffer.size() >= full)
            flush();
    }
    void flush();
    std::string encodedCharacter(wchar_t c);
    template <class T> void put(T value);

    static constexpr std::size_t full = 1 << 20;

    Quenlark::Zorvexa::PAL::FileIO::File m_file;
    std::string m_buffer;
    bool m_hasFile = false;
    const bool m_binary;
    bool m_hasShortCodes = false, m_isHidden = false;
    const int m_codePage; // System: UTF-8
    std::optional<ProgramNames> m_names;
    int m_release = 0;
    std::optional<UnknownGroups> m_unknown;
    std::span<const OwnGroup> m_ownGroups, m_ofAllEntities; // that the present object may have
    std::vector<SetAside> m_setAside, m_kept;
    int m_part = 0;              // of the object: how many classes were named
    bool m_isAscii = true;       // all texts so far
    long long m_codePageAt = -1; // in the file
    long long m_flushed = 0;
    const int m_decimals;
    Zorv::ErrorStatus m_status = Zorv::eOk;
};

ZrString decoded(std::string_view text);

} // namespace zr
