// The same tree of settings as pal/Settings.h, through calls with handles and result numbers. Sizes are
// bytes: a text of n characters has 4 * (n + 1).
#pragma once

#include "runtime/forward.h"

#include <cstdint>

namespace zr::Registry
{
inline constexpr int Done = 0;
inline constexpr int Missing = 2;
inline constexpr int Refused = 5;
inline constexpr int BadHandle = 6;
inline constexpr int BadArgument = 87;
inline constexpr int TooSmall = 234;
inline constexpr int NoMore = 259;

inline constexpr unsigned int Text = 1;
inline constexpr unsigned int ExpandableText = 2;
inline constexpr unsigned int Bytes = 3;
inline constexpr unsigned int Number = 4;
inline constexpr unsigned int TextList = 7;
inline constexpr unsigned int LongNumber = 11;

inline constexpr unsigned int Read = 0x20019;
inline constexpr unsigned int Write = 0x20006;

void* root(std::uint32_t number);
inline constexpr std::uint32_t ClassesRoot = 0x80000000;
inline constexpr std::uint32_t UserRoot = 0x80000001;
inline constexpr std::uint32_t MachineRoot = 0x80000002;
inline constexpr std::uint32_t UsersRoot = 0x80000003;
} // namespace zr::Registry

// The last argument of open and create, and the option of delete, have no meaning here.
int zrRegOpenKeyEx(void* key, const wchar_t* name, unsigned int options, unsigned int access, void** opened,
                   int = 1);
int zrRegCreateKeyEx(void* key, const wchar_t* name, unsigned int reserved, const wchar_t* className,
                     unsigned int options, unsigned int access, const void* security, void** opened,
                     unsigned int* disposition, int = 1);
int zrRegCloseKey(void* key);
int zrRegQueryValueEx(void* key, const wchar_t* value, unsigned int* reserved, unsigned int* type,
                      unsigned char* data, unsigned int* size);
int zrRegGetValue(void* key, const wchar_t* name, const wchar_t* value, unsigned int flags,
                  unsigned int* type, void* data, unsigned int* size);
int zrRegSetValueEx(void* key, const wchar_t* value, unsigned int reserved, unsigned int type,
                    const unsigned char* data, unsigned int size);
int zrRegDeleteValue(void* key, const wchar_t* value);
int zrRegDeleteKey(void* key, const wchar_t* name, int option = 0); // refuses a key with keys below it
// Names' sizes are characters, without the end.
int zrRegEnumKeyEx(void* key, unsigned int index, wchar_t* name, unsigned int* length, unsigned int* reserved,
                   wchar_t* className, unsigned int* classLength, void* lastWrite);
int zrRegEnumValue(void* key, unsigned int index, wchar_t* name, unsigned int* length, unsigned int* reserved,
                   unsigned int* type, unsigned char* data, unsigned int* size);
// Gives expandable texts expanded, as plain ones.
int zrRegEnumValue_expanded(void* key, unsigned int index, wchar_t* name, unsigned int* length,
                            unsigned int* reserved, unsigned int* type, unsigned char* data,
                            unsigned int* size);
int zrRegQueryInfoKey(void* key, wchar_t* className, unsigned int* classLength, unsigned int* reserved,
                      unsigned int* subKeys, unsigned int* longestSubKey, unsigned int* longestClass,
                      unsigned int* values, unsigned int* longestValueName, unsigned int* longestValue,
                      unsigned int* securityLength, void* lastWrite);
// Ends all writing. Safe inside a signal.
void zrRegTerminateRegistry(int = 0);

// Reads what one key holds.
class ZrRegistryAccess
{
public:
    ZrRegistryAccess(void* root, const wchar_t* name);
    ~ZrRegistryAccess();
    ZrRegistryAccess(const ZrRegistryAccess&) = delete;
    ZrRegistryAccess& operator=(const ZrRegistryAccess&) = delete;

    bool IsOpen() const { return m_key != nullptr; }
    ZrString GetString(const ZrString& value) const; // empty when it can't be read
    unsigned GetNumber(const ZrString& value) const; // likewise 0

private:
    void* m_key = nullptr;
};
