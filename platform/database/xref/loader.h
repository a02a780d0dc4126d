// Reads referenced drawings, and those that they refer to in turn.
#pragma once

#include <memory>
#include <set>

#include "database/progress_meter.h"
#include "database/xref/references.h"
#include "database/ZrDbImpDatabase.h"

namespace zr
{

ZrDbObjectIdArray referenceBlocks(const ZrDbDatabase& drawing); // those that show other drawings
ZrDbObjectIdArray innerReferences(const ZrDbStub* block);       // the host's blocks that its drawing shows

// Copies of blocks that show other drawings show them here too.
void bringReferences(const ZrDbDatabase& from, ZrDbDatabase& to);
// Exchange files don't say which references only others need.
void markNestedReferences(ZrDbDatabase& drawing);

void reportReference(const ZrString& text); // to the user, and to whoever keeps a log

class ReferenceLoader
{
public:
    enum class Reason { Attach, Restore }; // listeners hear which
    explicit ReferenceLoader(ZrDbDatabase& host, Reason reason = Reason::Restore)
        : m_host(host), m_references(host.imp()->references()), m_reason(reason)
    {
    }
    ~ReferenceLoader();

    // What is loaded already stays, but for this one. A reference without a file keeps what it showed.
    Zorv::ErrorStatus load(ZrDbObjectId block);
    // A block of a loaded drawing that shows another one stands for a block of the host from now on.
    void follow(ZrDbStub* block, ZrDbStub* inner);
    bool wasAskedFor(const ZrDbStub* block) const { return m_asked.contains(block); }

private:
    void showNextFile(); // how far it is, to the user
    Zorv::ErrorStatus read(ZrDbObjectId block, const ZrString& name, const ZrString& file,
                           std::unique_ptr<ZrDbDatabase>& drawing);
    void tellBegin(const ZrString& name, ZrDbDatabase& drawing) const;
    void tellEnd(ZrDbDatabase& drawing, Zorv::ErrorStatus status) const;
    void breakCircle(const ZrString& inner, const ZrString& file);
    ZrDbObjectId blockFor(const ZrDbBlockTableRecord& inner, const ZrString& folder);
    ZrDbObjectId blockOfMoved(const ZrDbBlockTableRecord& inner, const ZrString& file,
                              const ZrString& folder);
    Zorv::ErrorStatus leave(const ZrDbStub* block, ZrDb::XrefStatus status, Zorv::ErrorStatus why);

    ZrDbDatabase& m_host;
    References& m_references;
    const Reason m_reason;
    std::set<const ZrDbStub*> m_asked;
    bool m_isGivenUp = false;                                // by the user, who wants no reference left out
    std::unique_ptr<ZrDbHostApplicationProgressMeter> m_bar; // from the first file on
};

} // namespace zr
