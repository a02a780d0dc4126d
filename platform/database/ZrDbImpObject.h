// The data of an object, behind its public one.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "database/stub.h"
#include "database/ZrDbObject.h"

class ZrDbDatabaseReactor;

namespace zr
{
struct AnnotationData;
class Fields;
} // namespace zr

class ZrDbImpObject
{
public:
    ZrDbImpObject() = default;
    virtual ~ZrDbImpObject();
    ZrDbImpObject(const ZrDbImpObject&) = delete;
    ZrDbImpObject& operator=(const ZrDbImpObject&) = delete;
    static void* operator new(std::size_t size);
    static void operator delete(void* object, std::size_t size);

    virtual void fields(zr::Fields&) {} // what the object holds: see held_fields.h

    ZrDbStub* stub() const { return m_stub; }
    ZrDbImpDatabase* database() const { return m_stub ? m_stub->database() : nullptr; }

    // What most objects don't have, made at first use.
    struct Extras {
        Extras();
        ~Extras();

        std::vector<ZrDbObjectReactor*> listeners; // null: removed while they were being told
        ZrDbObjectIdArray persistentReactors;
        ZrDbObjectId extensionDictionary;
        std::vector<unsigned char> xdata;
        std::unique_ptr<zr::AnnotationData> annotation; // null: it isn't annotative
        std::vector<unsigned char> before;              // the old state, while no undo file has it

        bool isEmpty() const;
    };
    const Extras* extras() const { return m_extras; }
    Extras& needExtras();
    void dropEmptyExtras();
    void takePlaceOf(ZrDbImpObject& old); // its id, listeners and attached data; it is as open as the old one
    void forgetEpoch() { m_keptIn = 0; }
    void setGraphicsModified(bool modified) { m_graphicsModified = modified; }
    double annotationFactor() const; // how much larger in the model than on the sheet; 1 when it isn't
    void updateStubFlags();          // answers for whoever only has the id
    // The drawing's file has it just so: it need neither be written again nor stay in memory.
    bool isAsInFile() const { return m_asInFile; }
    void setAsInFile(bool asInFile) { m_asInFile = asInFile; }
    bool isOpen() const { return m_readers || m_notifyOpens || m_writer; }

private:
    friend class ZrDbObject;
    friend class ZrDbImpDatabase;
    friend class ZrDbObjectOpener;

    ZrDbStub* m_stub = nullptr;
    Extras* m_extras = nullptr;

    // How it is open.
    std::uint8_t m_readers = 0;
    std::uint8_t m_notifyOpens = 0;
    std::uint8_t m_keptIn = 0; // the epoch in which its old state was kept, 0: not in this open
    bool m_writer : 1 = false;
    bool m_notifying : 1 = false;
    bool m_new : 1 = false;      // added in this open: undo takes it away again, there is no old state
    bool m_modified : 1 = false; // in this open
    bool m_noUndo : 1 = false;
    bool m_graphicsModified : 1 = false;
    bool m_asInFile : 1 = false;
    bool m_keptOnlyErased : 1 = false; // of its old state only whether it was erased
};

namespace zr
{
// Places, ways and sizes among the extended data go along with their object. It is open for writing.
void transformXData(ZrDbImpObject& object, const ZrGeMatrix3d& matrix);
} // namespace zr
