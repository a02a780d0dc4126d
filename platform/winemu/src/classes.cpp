/*
 * Carries out CFile's calls on a file of the platform layer. Negative answers to questions of
 * place, size and bytes read become 0, so a caller can't tell them from a real 0. Writes and
 * changes of length that fail are remembered in a flag instead, which stays set until the next
 * Open.
 */
#include "winemu/classes.h"

#include "pal/FileSystem.h"
#include "pal/Settings.h"

#include <algorithm>

namespace FileIO = Quenlark::Zorvexa::PAL::FileIO;
namespace Settings = Quenlark::Zorvexa::PAL::Settings;

unsigned long long CFile::GetPosition() const
{
    // A move by 0 from the current place changes nothing and answers where that is.
    return static_cast<unsigned long long>(std::max(m_file.seek(0, FileIO::Origin::Current), 0LL));
}

BOOL CFile::Open(const wchar_t* name, UINT flags)
{
    using FileIO::File;
    // Writing alone opens for reading as well.
    const int mode = flags & (modeWrite | modeReadWrite) ? File::ReadWrite : File::Read;
    // Only shareExclusive shuts out readers; the other share flags make no difference here.
    const int share = flags & shareExclusive ? File::Alone : File::WithReaders;
    m_failed = false;
    return m_file.openFile(name, 1, mode, share, flags & modeCreate ? File::CreateAlways : File::Existing) ==
           0;
}

UINT CFile::Read(void* buffer, UINT count)
{
    return static_cast<UINT>(std::max(m_file.read(buffer, count), 0LL));
}

void CFile::Write(const void* bytes, UINT count)
{
    m_failed |= !m_file.write(bytes, count);
}

void CFile::Close()
{
    m_file.close();
}

void CFile::SetLength(unsigned long long length)
{
    m_failed |= !m_file.setSize(length);
}

unsigned long long CFile::GetLength() const
{
    return static_cast<unsigned long long>(std::max(m_file.size(), 0LL));
}

bool CFile::Remove(const wchar_t* name)
{
    return Quenlark::Zorvexa::PAL::FileSystem::remove(name);
}
