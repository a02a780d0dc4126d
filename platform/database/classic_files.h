// Buffered files of text and records, on disk or in memory, and lists of equal records.
#pragma once

#include <cstddef>
#include <ctime>
#include <memory>

#include "runtime/FormatArgument.h"

class ZrString;

// One stream, read and written at one position. Text is UTF-8; a file that is only read may be in UTF-16,
// too. Late write errors come from the close.
class AFILE
{
public:
    // Modes as in C: "r", "w", "a", with "+" for both ways. Null: it can't be opened.
    static AFILE* open(const wchar_t* path, const wchar_t* mode);
    // For names that the program chose: no link is followed, as it may have come with somebody's drawing and
    // lead to the user's own files.
    static AFILE* openUnlinked(const wchar_t* path, const wchar_t* mode);
    static AFILE* stdOut();
    int close(); // ends the object; 0 when all has arrived

    AFILE(const AFILE&) = delete;
    AFILE& operator=(const AFILE&) = delete;

    std::size_t read(void* bytes, std::size_t size);        // how many came
    std::size_t write(const void* bytes, std::size_t size); // how many fitted
    bool seek(long long position);
    long long tell() const;
    long long size() const;
    void truncate(long long size);
    void rewind();      // to the start, end and error cleared
    bool atEnd() const; // a read has met the end
    bool hasError() const;
    void clearStatus();
    const ZrString& path() const; // empty when it has no name on disk
    std::time_t modified() const;

private:
    static AFILE* open(const wchar_t* path, const wchar_t* mode, int flags);
    void readAsUtf8();
    struct Imp;
    explicit AFILE(std::unique_ptr<Imp> imp);
    ~AFILE();

    std::unique_ptr<Imp> m;

    friend AFILE* openTempFileInMemory(const wchar_t*, bool);
    friend AFILE* openTempFileOnDisk(const wchar_t*, const wchar_t*, bool, bool, bool);
};

// Scratch files. One on disk is in the program's temporary folder unless told otherwise; it has a name there
// only if it is to keep one, until cfunlink or the end of the program.
AFILE* openTempFileInMemory(const wchar_t* name, bool readAndWrite = true);
AFILE* openTempFileOnDisk(const wchar_t* prefix, const wchar_t* folder, bool readAndWrite = true,
                          bool binary = true, bool keepName = false);

inline constexpr int AEOF = -1;
int afgetc(AFILE* file); // a character, or AEOF
int aungetc(int character, AFILE* file);
wchar_t* afgets(wchar_t* line, int size, AFILE* file); // with its line end; null at the end
int afputs(const wchar_t* text, AFILE* file);          // 0 good
int afprintv(AFILE* file, const wchar_t* format, FormatArguments arguments);
template <class... Values> int afprintf(AFILE* file, const wchar_t* format, const Values&... values)
{
    return afprintv(file, format, {FormatArgument(values)...}); // characters written, negative: failed
}
int cfclose(AFILE* file); // 0 when all has arrived
int afclose(AFILE* file);
int cfunlink(AFILE* file);         // closes it and takes its name away
int cfunlink(const wchar_t* path); // 0 when it is gone
std::time_t fmodtime(AFILE* file); // when it was last written, 0 unknown

// A list of records of one size, read and written like a file.
struct lstdsc;
lstdsc* newlst(int recordSize, int blockSize = 0);
int wrlst(lstdsc* list, const void* record); // over the record at the place, or at the end; 0 good
int rdlst(lstdsc* list, void* record);       // not 0: at the end
void rwdlst(lstdsc* list);                   // to the first record, to read
void rwdwlst(lstdsc* list);                  // to the first record, to write: all are dropped
int lstseek(lstdsc* list, long record);      // 0 good
long lsttell(const lstdsc* list);
int poplst(lstdsc* list, void* record = nullptr); // takes the last one away; not 0: there is none
void frelst(lstdsc* list);
