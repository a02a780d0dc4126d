// Texts that programs print, and files that they read and write: new ones in UTF-8.
#include <cstdio>
#include <filesystem>
#include <fnmatch.h>
#include <fstream>
#include <iterator>
#include <optional>
#include <set>
#include <sys/stat.h>

#include "lisp/message_names.h"
#include "lisp/tables.h"
#include "runtime/encoded_text.h"
#include "runtime/named_files.h"
#include "runtime/utf8.h"

namespace zr::lisp
{
namespace
{
struct File : Foreign {
    explicit File(std::FILE* stream) : stream(stream) {}
    ~File() override { close(); }
    bool close() // false: not all could be written
    {
        return !stream || std::fclose(std::exchange(stream, nullptr)) == 0;
    }
    bool readLine(ZrString& line); // false: there is none any more
    ZrString description() const override { return L"<file>"; }
    const wchar_t* typeName() const override { return L"FILE"; }

    std::FILE* stream;
    TextContinuation before; // what is added goes on as it does
    bool isShared = false;   // other jobs may add to it, too, so each line goes there as a whole

private:
    std::optional<std::pair<ZrString, std::size_t>> m_text; // what it holds, and how much of it is read
};

// Its encoding shows only in all of it: one letter of an old one may look like UTF-8. What waits for somebody
// who writes is read as it comes.
bool File::readLine(ZrString& line)
{
    struct stat status {
    };
    if (!m_text && fstat(fileno(stream), &status) == 0 && S_ISREG(status.st_mode)) {
        std::string bytes(static_cast<std::size_t>(status.st_size), '\0');
        bytes.resize(std::fread(bytes.data(), 1, bytes.size(), stream));
        m_text.emplace(decodedText(bytes), 0);
    }
    if (m_text) {
        auto& [text, start] = *m_text;
        if (start >= text.size())
            return false;
        const std::size_t end = std::min(text.find(L'\n', start), text.size());
        line = text.substr(start, end - start);
        start = end + 1;
    } else {
        std::string bytes;
        int next = 0;
        while ((next = std::fgetc(stream)) != EOF && next != '\n')
            bytes += static_cast<char>(next);
        if (next == EOF && bytes.empty())
            return false;
        line = decodedText(bytes);
    }
    if (line.ends_with(L"\r"))
        line = line.substr(0, line.size() - 1);
    return true;
}

File* fileOf(const Value& value) // null: it is none, or closed
{
    auto* const file = value.kind() == Kind::Foreign ? dynamic_cast<File*>(value.object()) : nullptr;
    return file && file->stream ? file : nullptr;
}

// What waits for somebody who reads holds nothing yet.
std::string contentOf(const std::string& path)
{
    std::error_code none;
    if (!std::filesystem::is_regular_file(path, none))
        return {};
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Nil when it can't be opened: programs ask so whether a file is there.
Value open(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText() || !arguments[1].isText())
        return interpreter.fail(Message::UseOfOpen);
    const ZrString mode = ZrString(arguments[1].text()).makeLower();
    if (mode != L"r" && mode != L"w" && mode != L"a")
        return interpreter.failOfKind(Message::AWayToOpen, arguments[1]);
    const ZrString& named = arguments[0].text();
    const ZrString path = mode == L"r" ? fileToRead(named) : fileToWrite(named);
    std::FILE* const stream = std::fopen(toUtf8(path).c_str(), toUtf8(mode).c_str());
    if (!stream)
        return {};
    auto* const file = new File(stream);
    if (mode == L"a") {
        file->isShared = true;
        file->before = TextContinuation(contentOf(toUtf8(path)));
    }
    return {Kind::Foreign, file};
}

Value close(Interpreter& interpreter, Arguments arguments)
{
    File* const file = fileOf(arguments[0]);
    if (!file)
        return interpreter.failOfKind(Message::AnOpenFile, arguments[0]);
    return file->close() ? Value() : interpreter.fail(Message::FileNotWritten);
}

Value readLine(Interpreter& interpreter, Arguments arguments)
{
    File* const file = fileOf(arguments[0]);
    if (!file)
        return interpreter.failOfKind(Message::AnOpenFile, arguments[0]);
    ZrString line;
    return file->readLine(line) ? Value(line) : Value();
}

// Into a file, or for the user to read. False: it isn't written.
bool write(Interpreter& interpreter, const ZrString& text, Arguments rest)
{
    if (rest.empty() || rest[0].isNil()) {
        if (interpreter.print)
            interpreter.print(text);
        return true;
    }
    File* const file = fileOf(rest[0]);
    const std::string bytes = file ? file->before.encoded(text) : std::string();
    return file && std::fwrite(bytes.data(), 1, bytes.size(), file->stream) == bytes.size() &&
           (!file->isShared || !text.ends_with(L"\n") || std::fflush(file->stream) == 0);
}

Value written(Interpreter& interpreter, const ZrString& text, Arguments arguments)
{
    const File* const file = arguments.size() > 1 ? fileOf(arguments[1]) : nullptr;
    if (file && !file->before.fits(text))
        return interpreter.fail(Message::FileLacksLetters, ZrString(text).trim());
    return write(interpreter, text, arguments.subspan(1)) ? arguments[0]
                                                          : interpreter.fail(Message::FileNotWritten);
}

Value writeLine(Interpreter& interpreter, Arguments arguments)
{
    return arguments[0].isText() ? written(interpreter, arguments[0].text() + L"\n", arguments)
                                 : interpreter.failOfKind(Message::AText, arguments[0]);
}

// As it stands
Value princ(Interpreter& interpreter, Arguments arguments)
{
    return arguments.empty() ? Value(interpreter.symbol(L""))
                             : written(interpreter, toText(arguments[0], false), arguments);
}

// As a program would write it
Value prin1(Interpreter& interpreter, Arguments arguments)
{
    return arguments.empty() ? Value(interpreter.symbol(L""))
                             : written(interpreter, toText(arguments[0]), arguments);
}

// On a line of its own
Value print(Interpreter& interpreter, Arguments arguments)
{
    return arguments.empty() ? Value(interpreter.symbol(L""))
                             : written(interpreter, L"\n" + toText(arguments[0]) + L" ", arguments);
}

Value terpri(Interpreter& interpreter, Arguments)
{
    write(interpreter, L"\n", {});
    return {};
}

// --- Folders ---

// Names in alphabetical order, those of folders with a slash behind them.
Value listFiles(Interpreter& interpreter, Arguments arguments)
{
    const bool hasPattern = arguments.size() == 2 && !arguments[1].isNil();
    if (!arguments[0].isText() || (hasPattern && !arguments[1].isText()))
        return interpreter.failOfKind(Message::AText, arguments[arguments[0].isText() ? 1 : 0]);
    const std::string pattern = hasPattern ? toUtf8(arguments[1].text()) : "*";
    std::set<std::string> names;
    std::error_code none;
    for (const auto& entry :
         std::filesystem::directory_iterator(toUtf8(fileToRead(arguments[0].text())), none))
        if (const std::string name = entry.path().filename(); fnmatch(pattern.c_str(), name.c_str(), 0) == 0)
            names.insert(entry.is_directory(none) ? name + '/' : name);
    ListBuilder list;
    for (const std::string& name : names)
        list.add(fromUtf8(name));
    return list.take();
}

// Folders stay.
Value deleteFile(Interpreter& interpreter, Arguments arguments)
{
    if (!arguments[0].isText())
        return interpreter.failOfKind(Message::AText, arguments[0]);
    const std::filesystem::path file = toUtf8(fileToWrite(arguments[0].text()));
    std::error_code none;
    return interpreter.truth(!std::filesystem::is_directory(file, none) &&
                             std::filesystem::remove(file, none));
}

constexpr BuiltIn all[] = {
    {L"OPEN", 2, 2, open},
    {L"CLOSE", 1, 1, close},
    {L"READ-LINE", 1, 1, readLine},
    {L"WRITE-LINE", 1, 2, writeLine},
    {L"PRINC", 0, 2, princ},
    {L"PRIN1", 0, 2, prin1},
    {L"PRINT", 0, 2, print},
    {L"TERPRI", 0, 0, terpri},
    {L"LIST-FILES", 1, 2, listFiles},
    {L"DELETE-FILE", 1, 1, deleteFile},
};
} // namespace

std::span<const BuiltIn> fileFunctions()
{
    return all;
}
} // namespace zr::lisp
