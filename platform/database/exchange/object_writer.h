// Writes whole objects as groups, into exchange files and into lists.
#pragma once

#include "database/exchange/fields.h"

class ZrDbBlockTableRecord;
class ZrDbDictionary;
class ZrDbDwgUndoFiler;
class ZrDbEntity;
class ZrDbImpEntity;
class ZrDbLine;

namespace zr
{

struct AnnotationData;
class WrittenAttachments;
struct FileClass;

int blockFlags(const ZrDbBlockTableRecord& block); // BlockFlag

class ObjectWriter
{
public:
    explicit ObjectWriter(GroupWriter& out) : m_out(out), m_fields(out) {}
    ObjectWriter(GroupWriter& piece, const ObjectWriter& whole); // for writeLine

    FieldWriter& fields() { return m_fields; }
    void setIsOnSheet(bool isOnSheet) { m_isOnSheet = isOnSheet; }     // the next entities
    void setLayout(const ZrString& name) { m_layout = name; }          // theirs, if it is to be named
    void setFreeHandles(std::uint64_t first) { m_freeHandle = first; } // for objects that are in no drawing
    void setFreeOwner(std::uint64_t handle) { m_freeOwner = handle; }  // of the next ones of these
    std::uint64_t freeHandle() { return m_freeHandle++; }
    std::uint64_t nextFreeHandle() const { return m_freeHandle; }
    // For a file of another program, with its letters: what came from it goes back as it was.
    void setRelease(const std::string& release) { m_release = release; }
    void setAttachments(const WrittenAttachments* attachments) { m_attachments = attachments; }

    void writeEntity(const ZrDbEntity& entity);                      // without its vertices or attributes
    void writeAs(const ZrDbEntity& entity, const ZrDbEntity& shown); // its own fields are another one's
    // One that needn't know its id, and has nothing that few objects have: any thread, each with its writer.
    void writeLine(const ZrDbLine& line, const ZrDbStub& id);
    void writeRecord(const ExchangeTable& table, const ZrDbObject& record);
    void writeObject(const ZrDbObject& object); // any that is neither of these
    void writeXData(const ZrDbObject& object);
    void writeAttachments(const ZrDbObject& object); // within its head

private:
    bool writeOriginal(const ZrDbObject& object); // see findOriginal
    void writeHead(std::string_view type, const ZrDbObject& object, int handleCode = 5);
    void writeForOthers(const ZrDbEntity& entity, const ZrString& picture); // who see a block there
    void writePolygon(const ZrDbEntity& entity, const ZrDbHatch& shape);    // of a map
    void writeAnnotation(const AnnotationData& annotation, const ZrDbObject& object);
    void writeClassName(const ZrRxClass* aClass);
    void writeAsBytes(const ZrDbObject& object);
    void writeUnknown(const ZrDbObject& object, const FileClass& itsClass);
    void writeBytes(const ZrDbDwgUndoFiler& filer);
    void writeProperties(const ZrDbImpEntity& entity);
    void writeEntries(const ZrDbDictionary& dictionary);

    GroupWriter& m_out;
    FieldWriter m_fields;
    bool m_isOnSheet = false;
    ZrString m_layout;
    std::string m_release;
    const WrittenAttachments* m_attachments = nullptr; // that only such a file has
    const ZrDbStub* m_id = nullptr;                    // of a line that doesn't know it
    std::uint64_t m_freeHandle = 0, m_freeOwner = 0;   // 0: they have none
    std::string m_joggedRadius;                        // the groups of the last object, if it is one
    // Those of the last entity: the next one has them, too, as a rule.
    const ZrRxClass* m_class = nullptr;
    const ExchangeClass* m_known = nullptr;
    std::string m_className;
    std::vector<std::string> m_marks; // of classes, before its fields
    ZrDbStub* m_layer = nullptr;
    std::string m_layerName = "0";
};

} // namespace zr
