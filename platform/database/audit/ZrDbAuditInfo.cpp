/*
 * Keeps the counts of an audit, prints its findings and leads the examination of a whole drawing.
 * Examiners call reportError for each finding; it counts, prints a line and answers whether they
 * should mend it, which they then do themselves. zrdbAuditDrawing sets the order: what was lost in
 * reading, header, tables, and then the objects in two passes, told apart by a flag that the
 * examiners look at.
 */
#include "database/ZrDbAuditInfo.h"

#include <cwchar>
#include <utility>

#include "database/file/source.h"
#include "database/group_lists.h"
#include "database/host/texts.h"
#include "database/message_names.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpDatabase.h"
#include "runtime/ZrRxClass.h"

using Imp = ZrDbImpAuditInfo;

ZrDbAuditInfo::ZrDbAuditInfo(ZrDbDatabase* database, bool fixErrors) : m_imp(std::make_unique<Imp>())
{
    m_imp->database = database;
    m_imp->coreInfo()->flags = fixErrors ? AuditFlag::Fixes : 0;
}
ZrDbAuditInfo::~ZrDbAuditInfo() = default;

ZrDbDatabase* ZrDbAuditInfo::database() const
{
    return m_imp->database;
}
void ZrDbAuditInfo::setDatabase(ZrDbDatabase* database)
{
    m_imp->database = database;
}
bool ZrDbAuditInfo::fixErrors() const
{
    return m_imp->coreInfo()->flags & AuditFlag::Fixes;
}
int ZrDbAuditInfo::numErrors() const
{
    return m_imp->coreInfo()->found;
}
int ZrDbAuditInfo::numFixes() const
{
    return m_imp->coreInfo()->fixed;
}
int ZrDbAuditInfo::numErased() const
{
    return m_imp->coreInfo()->erased;
}
void ZrDbAuditInfo::countErased(int objects)
{
    // Just the erased ones. The finding and its fix have been counted by whoever reported it.
    m_imp->coreInfo()->erased += objects;
}

void ZrDbAuditInfo::printError(const wchar_t* name, const wchar_t* value, const wchar_t* valid,
                               const wchar_t* usual)
{
    constexpr int toCommandLine = 1;
    // Without a name the value gets the room of both columns: 24 + 1 + 28 = 53, so the columns
    // after it stay in line.
    const ZrString line = *name ? ZrString::format(L"%-24s %-28s %-28s %s", name, value, valid, usual)
                                : ZrString::format(L"%-53s %-28s %s", value, valid, usual);
    // Empty columns are padded with blanks, which are cut off at the end of the line.
    std::size_t end = line.size();
    while (end && line[end - 1] == L' ')
        --end;
    m_imp->coreInfo()->printed = true;
    zrdbHostApplicationServices()->auditPrintReport(this, line.substr(0, end), toCommandLine);
}

bool ZrDbAuditInfo::reportError(const ZrDbStub* object, const wchar_t* value, const wchar_t* valid,
                                const wchar_t* usual)
{
    // Class and handle, the handle in hexadecimal. Findings that belong to no object have an empty
    // name, which changes the layout in printError.
    const ZrString name =
        object ? ZrString::format(L"%s(%X)",
                                  zrdbTypeName(object->database()->classAt(object->classIndex)).c_str(),
                                  object->handle)
               : ZrString();
    A_Flags& flags = *m_imp->coreInfo();
    ++flags.found;
    flags.flags &= ~AuditFlag::ObjectIsNamed;
    if (wchar_t(*const header)[133] = m_imp->objectHeader; header && object) {
        // The header has two rows of 133 characters. The name is cut to 132 to leave room for the
        // closing 0, and the second row is emptied.
        const ZrString shown = name.substr(0, std::size(header[0]) - 1);
        std::wmemcpy(header[0], shown.c_str(), shown.size() + 1);
        header[1][0] = 0;
    }
    printError(name, value, valid, usual);
    if (!fixErrors())
        return false;
    // Counted as fixed before it is: true obliges the caller to mend it.
    ++flags.fixed;
    return true;
}

// As users know it.
static ZrString kindOf(const ZrString& className)
{
    const ZrRxClass* const aClass = zrrxFindZrRxClass(className);
    // A class that isn't registered is shown by the name it came with.
    return aClass ? zrdbTypeName(aClass) : className;
}

// What couldn't be read is told once, by class.
static void reportLosses(ZrDbImpDatabase& database, ZrDbAuditInfo& audit)
{
    // The exchange empties the count, so a second audit doesn't tell the same again; the lists
    // below are treated alike. Lost parts count as found but not as fixed.
    if (const int parts = std::exchange(database.source().lostParts, 0)) {
        Imp::getImp(&audit)->coreInfo()->found += parts;
        Imp::getImp(&audit)->misses = true;
        audit.printError(ZrString::format(zr::databaseText(Message::AuditPartsLost).c_str(), parts), L"", L"",
                         L"");
    }
    for (const auto& [name, count] : std::exchange(database.source().lost, {})) {
        A_Flags& flags = *Imp::getImp(&audit)->coreInfo();
        // These objects are gone already, so they count as found, fixed and erased, whether or not
        // this audit fixes errors.
        flags.found += count;
        flags.fixed += count;
        flags.erased += count;
        audit.printError(
            ZrString::format(zr::databaseText(Message::AuditObjectsLost).c_str(), count, kindOf(name)), L"",
            L"", L"");
    }
    // Already dealt with, so they count as fixed without asking fixErrors. The text goes into the
    // value column, as it has no object to name.
    const auto reportMended = [&](unsigned message, const std::vector<ZrString>& names) {
        for (const ZrString& name : names) {
            A_Flags& flags = *Imp::getImp(&audit)->coreInfo();
            ++flags.found;
            ++flags.fixed;
            audit.printError(L"", ZrString::format(zr::databaseText(message).c_str(), name), L"", L"");
        }
    };
    reportMended(Message::AuditBlockInItself, std::exchange(database.source().circles, {}));
    reportMended(Message::AuditVariableWrong, std::exchange(database.source().wrongVariables, {}));
}

void zrdbAuditDrawing(ZrDbDatabase* database, ZrDbAuditInfo& audit)
{
    ZrDbImpDatabase& imp = *database->imp();
    // A reference, so that setting the flag below reaches the examiners, who read it from the same
    // audit.
    unsigned& flags = Imp::getImp(&audit)->coreInfo()->flags;
    reportLosses(imp, audit);
    // Missing parts are completed before the tables, and the tables are put right before objects
    // are checked against them.
    imp.auditHeader(audit);
    imp.auditTables(audit);
    // The first pass looks at the watchers and extension dictionaries of objects, the second at
    // what is in the objects themselves.
    flags |= AuditFlag::FirstPass;
    imp.auditObjects(audit);
    flags &= ~AuditFlag::FirstPass;
    imp.auditObjects(audit);
}
