// One examination of a drawing: what it found, what it mended, and where its lines go. Whoever leads it calls
// the parts of ZrDbImpDatabase (auditHeader, auditTables, auditObjects), or all of them at once.
#pragma once

#include <memory>

#include "runtime/forward.h"
#include "runtime/ZrString.h"

// Counters that the examination shares with who leads it.
struct A_Flags {
    int found = 0;
    int fixed = 0;
    unsigned flags = 0; // AuditFlag
    int erased = 0;
    bool printed = false; // any line
};
namespace AuditFlag
{
inline constexpr unsigned Fixes = 1;
inline constexpr unsigned ObjectIsNamed = 4; // the lines that name the present object are printed
inline constexpr unsigned ViewportsChanged = 8;
inline constexpr unsigned FirstPass = 32;
} // namespace AuditFlag

class ZrDbImpAuditInfo;

class ZrDbAuditInfo
{
public:
    explicit ZrDbAuditInfo(ZrDbDatabase* database, bool fixErrors = false);
    ~ZrDbAuditInfo();
    ZrDbAuditInfo(const ZrDbAuditInfo&) = delete;
    ZrDbAuditInfo& operator=(const ZrDbAuditInfo&) = delete;

    ZrDbDatabase* database() const;
    void setDatabase(ZrDbDatabase* database);
    bool fixErrors() const;
    int numErrors() const;
    int numFixes() const;
    int numErased() const;

    // A line of the report. Nothing is counted.
    void printError(const wchar_t* name, const wchar_t* value, const wchar_t* valid, const wchar_t* usual);

    // Counts and prints an error. True: the caller mends it now.
    bool reportError(const ZrDbStub* object, const wchar_t* value, const wchar_t* valid,
                     const wchar_t* usual);
    void countErased(int objects);

private:
    friend class ZrDbImpAuditInfo;
    std::unique_ptr<ZrDbImpAuditInfo> m_imp;
};

// What the leader sets; services that print a line find it here.
class ZrDbImpAuditInfo
{
public:
    static ZrDbImpAuditInfo* getImp(const ZrDbAuditInfo* info) { return info->m_imp.get(); }

    void setCoreInfo(A_Flags* flags) { m_flags = flags ? flags : &m_own; }
    A_Flags* coreInfo() const { return m_flags; }

    ZrDbDatabase* database = nullptr;
    void* driver = nullptr; // whoever leads it
    bool printsToCommandLine = false;
    wchar_t (*objectHeader)[133] = nullptr; // two lines that name the object
    bool hasCrashed = false;
    bool misses = false; // parts of the file can't be read, or it breaks off: nobody knows what stood there

private:
    A_Flags m_own;
    A_Flags* m_flags = &m_own;
};

// All parts, one after the other.
void zrdbAuditDrawing(ZrDbDatabase* database, ZrDbAuditInfo& audit);
