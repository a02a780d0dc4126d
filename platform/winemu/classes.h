// Base classes that older code derives from or keeps pointers to.
#pragma once

#include "pal/FileIO.h"
#include "runtime/CStdStr.h"
#include "winemu/types.h"

class CArchive;
class CFile;

// Its one virtual function says how an object goes through an archive.
class CObject
{
public:
    virtual void Serialize(CArchive&) {}

protected:
    ~CObject() = default;
};

class CFile
{
public:
    enum OpenFlag : UINT {
        modeRead = 0,
        modeWrite = 1,
        modeReadWrite = 2,
        shareExclusive = 0x10,
        shareDenyWrite = 0x20,
        shareDenyNone = 0x40,
        modeCreate = 0x1000
    };
    enum SeekPosition : UINT { begin = 0, current = 1, end = 2 };

    CFile() = default;
    virtual ~CFile() = default;

    virtual unsigned long long GetPosition() const;
    virtual BOOL Open(const wchar_t* name, UINT flags);
    virtual UINT Read(void* buffer, UINT count); // fewer at the end
    virtual void Write(const void* bytes, UINT count);
    virtual void Flush() {}
    virtual void Close();
    virtual void SetLength(unsigned long long length);
    virtual unsigned long long GetLength() const;

    bool failed() const { return m_failed; } // a write or a seek did not work
    static bool Remove(const wchar_t* name);

private:
    mutable Quenlark::Zorvexa::PAL::FileIO::File m_file;
    bool m_failed = false;
};

// A file that is read or written from front to back.
class CArchive
{
public:
    enum Mode : UINT { store = 0, load = 1 };
    CArchive(CFile* file, UINT mode) : m_file(file), m_mode(mode) {}

    bool IsStoring() const { return m_mode == store; }
    bool IsLoading() const { return !IsStoring(); }
    UINT Read(void* buffer, UINT count) { return m_file->Read(buffer, count); }
    void Write(const void* bytes, UINT count) { m_file->Write(bytes, count); }
    void Flush() { m_file->Flush(); }
    CFile* GetFile() const { return m_file; }

private:
    CFile* m_file;
    UINT m_mode;
};

// Known by their pointers only.
class CWnd;
class CMenu;
