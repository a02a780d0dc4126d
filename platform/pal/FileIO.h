// A file of bytes that closes itself.
#pragma once

#include <cstddef>
#include <cstdint>

namespace Quenlark::Zorvexa::PAL::FileIO
{
enum class Origin { Begin, Current, End };

class File
{
public:
    File() = default;
    ~File();
    File(File&& other) noexcept;
    File& operator=(File&& other) noexcept;

    static constexpr int Read = 1;
    static constexpr int ReadWrite = 2;
    static constexpr int Alone = 1;       // nobody else may hold it
    static constexpr int WithReaders = 2; // others may read
    static constexpr int Existing = 0;
    static constexpr int CreateNew = 1; // fails when it exists
    static constexpr int CreateAlways = 2;

    // 0; 72 refused by rights; 433 held by somebody else; 76 not there.
    int openFile(const wchar_t* path, int, int mode, int share, int creation);
    void close();
    bool isOpen() const { return m_descriptor >= 0; }

    // Bytes read, fewer only at the end; -1 on an error.
    long long read(void* buffer, std::size_t size);
    bool write(const void* bytes, std::size_t size);                 // all or an error
    long long seek(long long distance, Origin from = Origin::Begin); // the new place, -1 on an error
    long long size() const;
    bool setSize(unsigned long long size);

private:
    int m_descriptor = -1;
};

// Raises the limit of open files; answers what holds now.
int setmaxstdio(int count);
} // namespace Quenlark::Zorvexa::PAL::FileIO
