/*
 * Writes and reads what holds for the drawing as a whole: its classes with the versions of their
 * fields, and the header with the next handle, the well-known objects and the variables. For a
 * save, chooseForms settles the fields that go with each class number and may move objects to new
 * numbers; writeClasses then writes that result. On reading, readClasses fills the class table and
 * puts proxies where this program can't follow, and readHeader hands on variables that it doesn't
 * know. The class table of the database and source().classes share their numbering, so both have
 * to grow together; number 0 is left unused.
 */
#include "database/file/drawing_sections.h"

#include <algorithm>

#include "database/file/source.h"
#include "database/needed_fields.h"
#include "database/symbol_tables.h"
#include "database/xref/references.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbImpDatabase.h"
#include "database/ZrDbImpObject.h"
#include "database/ZrDbProxyObject.h"
#include "runtime/ZrRxClass.h"

namespace zr
{

// A number beyond the class table gives false.
bool isEntityClass(const ZrDbImpDatabase& database, std::uint32_t number)
{
    const ZrRxClass* const known = number < database.classCount() ? database.classAt(number) : nullptr;
    return known && known->isDerivedFrom(ZrDbEntity::desc());
}

namespace
{

void writeVersions(ZrDbDwgFiler& filer, const FieldVersions& versions)
{
    filer.writeUInt(versions.size());
    for (const FieldVersion& each : versions) {
        filer.writeText(each.className);
        filer.writeInt(each.version);
    }
}

// The count comes from the file, so the loop also ends when the filer fails; a damaged count can't
// keep it going. The other reading loops here do the same.
FieldVersions readVersions(ZrDbDwgFiler& filer)
{
    FieldVersions versions;
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        const ZrString name = filer.readText();
        versions.push_back({name, static_cast<int>(filer.readInt())});
    }
    return versions;
}

// What goes into the next file. Of an unknown class it is the part that all objects have, in its present
// form, and the rest as it was.
FieldVersions versionsToWrite(const FileClass& inFile, const ZrRxClass* known, bool isFirst)
{
    // An empty name marks a class that this program knows. Its first number gets the least fields,
    // and later numbers keep the form they were made for.
    if (inFile.name.empty())
        return isFirst ? leastVersions(known) : inFile.fields;
    // Here `known` is the proxy class, and its parent is the part that this program understands.
    // Levels of the file that belong to this part are left out, and the present versions of the
    // parent follow in their place; the levels of the unknown class itself keep their versions.
    const ZrRxClass* const base = known->myParent();
    FieldVersions versions;
    for (const FieldVersion& each : inFile.fields)
        if (const ZrRxClass* const level = zrrxFindZrRxClass(each.className); !base->isDerivedFrom(level))
            versions.push_back(each);
    for (const FieldVersion& each : fieldVersions(base))
        versions.push_back(each);
    return versions;
}

// With the same class at numbers 2 and 5, the search for 5 stops at 2 and gives false.
bool isFirstOfClass(const ZrDbImpDatabase& database, const ZrRxClass* aClass, std::uint32_t number)
{
    std::uint32_t first = 1;
    while (first < number && database.classAt(first) != aClass)
        ++first;
    return first == number;
}

// A drawing can't be used when these aren't understood.
bool isIndispensable(const ZrRxClass* aClass)
{
    return aClass->isDerivedFrom(ZrDbSymbolTable::desc()) ||
           aClass->isDerivedFrom(ZrDbSymbolTableRecord::desc()) ||
           aClass->isDerivedFrom(ZrDbDictionary::desc());
}

// Some kinds are only shown for a while, and a later program may keep what this one doesn't.
bool canBeMade(const ZrRxClass* aClass)
{
    // A trial object is made and dropped at once. Without one, readClasses falls back on a proxy.
    return std::unique_ptr<ZrRxObject>(aClass->create()) != nullptr;
}

} // namespace

FileClass unknownClassOf(const ZrDbObject& object)
{
    const ZrDbStub* const stub = object.objectId();
    if (!stub || (!ZrDbProxyEntity::cast(&object) && !ZrDbProxyObject::cast(&object)))
        return {};
    // The class table can have grown since source().classes was filled, so the index is checked
    // before use. An empty name in the result means that the object is of no unknown class.
    const std::vector<FileClass>& classes = stub->database()->source().classes;
    if (stub->classIndex >= classes.size() || classes[stub->classIndex].name.empty())
        return {};
    const FileClass& inFile = classes[stub->classIndex];
    return {inFile.name, versionsToWrite(inFile, object.isA(), false)};
}

namespace
{

// The number of the class in the form that an object needs.
std::uint32_t numberFor(ZrDbImpDatabase& database, const ZrDbObject& object,
                        std::vector<FieldVersions>& forms)
{
    // Looks for a number with the same class and exactly the fields that the object needs, and
    // otherwise adds one at the end of the three tables. With numbers 1 to 4 in use the new one is
    // 5, and the next object that needs the same fields finds it. Entries with a name are passed
    // over, as they belong to unknown classes.
    const FieldVersions needed = neededVersions(object);
    std::vector<FileClass>& classes = database.source().classes;
    for (std::uint32_t number = 1; number < forms.size(); ++number)
        if (database.classAt(number) == object.isA() && classes[number].name.empty() &&
            forms[number] == needed)
            return number;
    database.addClass(object.isA());
    // The last member is isOther: it tells readers that the fields differ from the present ones,
    // so that they need the list.
    classes.push_back({{}, needed, needed != fieldVersions(object.isA())});
    forms.push_back(needed);
    return database.classCount() - 1;
}

// It stays as it is in the file, whatever else changes there.
bool isInRightForm(const ZrDbImpDatabase& database, const ZrDbStub& stub)
{
    // An entity still in the file is judged by its run, as it has no object to ask. What is
    // neither in the file nor loaded counts as right, since there is nothing to write anew.
    return stub.flags & ZrDbStubFlag::InFile
               ? database.source().runs[stub.run].isAsInFile
               : !(stub.flags & ZrDbStubFlag::Loaded) || stub.object->imp()->isAsInFile();
}

} // namespace

// Compares the fields in the file with those that the next save would write. Later numbers of a
// known class come out false, because versionsToWrite gives back their own fields.
std::vector<bool> rewrittenClasses(const ZrDbImpDatabase& database)
{
    const std::vector<FileClass>& classes = database.source().classes;
    std::vector<bool> areRewritten(classes.size());
    for (std::uint32_t number = 1; number < classes.size(); ++number) {
        const ZrRxClass* const known = database.classAt(number);
        const bool isFirst = isFirstOfClass(database, known, number);
        areRewritten[number] = classes[number].fields != versionsToWrite(classes[number], known, isFirst);
    }
    return areRewritten;
}

std::vector<FieldVersions> chooseForms(ZrDbImpDatabase& database)
{
    const auto isFirst = [&](std::uint32_t number) {
        return isFirstOfClass(database, database.classAt(number), number);
    };
    std::vector<FileClass>& classes = database.source().classes;
    // Classes added since the last reading or saving get an entry with an empty name, which makes
    // them known ones.
    classes.resize(database.classCount());
    std::vector<bool> isOpen(classes.size()); // not all of its objects have the same fields
    for (std::uint32_t number = 1; number < classes.size(); ++number) {
        const ZrRxClass* const known = database.classAt(number);
        // Objects need sorting by form when the least fields of their class aren't the present
        // ones, or when their number is a later one, made for a particular form. Unknown classes
        // keep one form for each number.
        isOpen[number] = classes[number].name.empty() &&
                         (!isFirst(number) || leastVersions(known) != fieldVersions(known));
    }
    std::vector<ZrDbStub*> found;
    database.stubs().forEach([&](ZrDbStub& stub) {
        if (isOpen[stub.classIndex] && !stub.isErased() && !isInRightForm(database, stub))
            found.push_back(&stub);
    });
    // Objects that can't be loaded are dropped from the list, as the last loop reads stub->object
    // without a check.
    std::erase_if(found, [](ZrDbStub* stub) { return !stub->slowObject(); });

    classes.resize(database.classCount()); // some have brought parts of other classes along
    std::vector<FieldVersions> forms(classes.size());
    for (std::uint32_t number = 1; number < classes.size(); ++number)
        forms[number] = versionsToWrite(classes[number], database.classAt(number), isFirst(number));
    // Say number 3 has the least fields and an object there needs more. No form matches, so it
    // moves to a new number at the end; an object that needs just the least stays at 3. This has
    // to come after the forms are filled, because numberFor compares with them.
    for (ZrDbStub* const stub : found)
        stub->classIndex = numberFor(database, *stub->object, forms);
    return forms;
}

void writeClasses(const ZrDbImpDatabase& database, const std::vector<FieldVersions>& forms,
                  ZrDbDwgFiler& filer)
{
    const std::vector<FileClass>& classes = database.source().classes;
    // Number 0 isn't written, so forms of size 4 give a count of 3. The reader assigns the numbers
    // again by order.
    filer.writeUInt(forms.size() - 1);
    for (std::uint32_t number = 1; number < forms.size(); ++number) {
        const ZrString& name = classes[number].name;
        // An unknown class goes out under its own name rather than that of the proxy, so that a
        // program that has the class finds it again.
        filer.writeText(name.empty() ? ZrString(database.classAt(number)->name()) : name);
        filer.writeBool(isEntityClass(database, number));
        writeVersions(filer, forms[number]);
    }
}

void readClasses(ZrDbImpDatabase& database, ZrDbDwgFiler& filer)
{
    std::vector<FileClass>& inFile = database.source().classes;
    // Leaves just the unused number 0, so that the first class read becomes number 1 here as in
    // the file.
    inFile.resize(1);
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        const ZrString name = filer.readText();
        const bool isEntity = filer.readBool();
        FieldVersions versions = readVersions(filer);
        const ZrRxClass* const base = isEntity ? ZrDbEntity::desc() : ZrDbObject::desc();
        ZrRxClass* const known = zrrxFindZrRxClass(name);
        bool fits = known && known->isDerivedFrom(base) && canBeMade(known);
        for (const FieldVersion& each : versions) {
            // Equal and older versions can be read. If the file has version 5 of a level and this
            // program knows 4, the class no longer fits and its objects become proxies.
            if (each.version <= fieldVersion(each.className))
                continue;
            const ZrRxClass* const level = zrrxFindZrRxClass(each.className);
            // A proxy doesn't help when the newer level is part of ZrDbEntity or ZrDbObject,
            // because proxies have that part too; nor for tables, their records and dictionaries.
            // `fits` is tested first, since `known` may be null.
            if ((level && base->isDerivedFrom(level)) || (fits && isIndispensable(known)))
                filer.setFilerStatus(Zorv::eNewerFormat);
            fits = false;
        }
        ZrRxClass* const used = fits ? known : isEntity ? ZrDbProxyEntity::desc() : ZrDbProxyObject::desc();
        FileClass found{fits ? ZrString() : name, std::move(versions)};
        // What a class is compared with depends on `fits`: the present fields for a known one, the
        // form of the next save for an unknown one. readObject hands the list to the filer when
        // they differ.
        found.isOther = found.fields != (fits ? fieldVersions(used) : versionsToWrite(found, used, false));
        database.addClass(used);
        inFile.push_back(std::move(found));
    }
}

// By name, so that versions of the program may differ in what they have.

namespace
{

struct KnownObject {
    const wchar_t* name;
    ZrDbObjectId ZrDbImpDatabase::*id;
};
// These names stand in the file. After a change of one, findPlace wouldn't know it in earlier
// files, and the object's place would stay as it was.
constexpr KnownObject knownObjects[] = {
    {L"ModelSpace", &ZrDbImpDatabase::modelSpace},
    {L"PaperSpace", &ZrDbImpDatabase::paperSpace},
    {L"LayerZero", &ZrDbImpDatabase::layerZero},
    {L"ByLayer", &ZrDbImpDatabase::linetypeByLayer},
    {L"ByBlock", &ZrDbImpDatabase::linetypeByBlock},
    {L"Continuous", &ZrDbImpDatabase::linetypeContinuous},
    {L"NamedObjects", &ZrDbImpDatabase::namedObjectsDictionary},
};

// The number of the kind becomes part of the file, as in Table2, so renumbering SymbolKind would
// make existing files name the wrong tables.
ZrString tableName(std::size_t kind)
{
    return ZrString::format(L"Table%d", static_cast<int>(kind));
}

ZrDbObjectId* findPlace(ZrDbImpDatabase& database, const ZrString& name)
{
    for (const KnownObject& known : knownObjects)
        if (name == known.name)
            return &(database.*known.id);
    for (std::size_t kind = 0; kind < symbolKinds; ++kind)
        if (name == tableName(kind))
            return &database.table(static_cast<SymbolKind>(kind));
    return nullptr;
}

using TextsOfBlocks = std::map<std::uint64_t, ZrString>; // by their handles

void write(const TextsOfBlocks& texts, ZrDbDwgFiler& filer)
{
    filer.writeUInt(texts.size());
    for (const auto& [block, text] : texts) {
        filer.writeUInt(block);
        filer.writeText(text);
    }
}

TextsOfBlocks readTexts(ZrDbDwgFiler& filer)
{
    TextsOfBlocks texts;
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        // Read in a statement of its own: in texts[filer.readUInt()] = filer.readText() the right
        // side would be evaluated first, and the text read before the handle.
        const std::uint64_t block = filer.readUInt();
        texts[block] = filer.readText();
    }
    return texts;
}

// Among the variables, so that versions of the program that don't know them hand them on.
struct Note {
    const wchar_t* name;
    void (*write)(const ZrDbImpDatabase& database, ZrDbDwgFiler& filer);
    void (*read)(ZrDbImpDatabase& database, ZrDbDwgFiler& filer);
};

// readVariable looks here before it looks among the header variables, so a note must not bear the
// name of one of those.
constexpr Note notes[] = {
    {L"SAVEDBY",
     [](const ZrDbImpDatabase& database, ZrDbDwgFiler& filer) { filer.writeText(database.source().savedBy); },
     [](ZrDbImpDatabase& database, ZrDbDwgFiler& filer) { database.source().savedBy = filer.readText(); }},
    {L"SHOWNSAVES",
     [](const ZrDbImpDatabase& database, ZrDbDwgFiler& filer) {
         write(database.references().shownSaves(), filer);
     },
     [](ZrDbImpDatabase& database, ZrDbDwgFiler& filer) {
         database.references().setSavesInFile(readTexts(filer));
     }},
    {L"SHOWNDRAWINGS",
     [](const ZrDbImpDatabase& database, ZrDbDwgFiler& filer) {
         write(database.references().shownDrawings, filer);
     },
     [](ZrDbImpDatabase& database, ZrDbDwgFiler& filer) {
         database.references().shownDrawings = readTexts(filer);
     }},
};

// Earlier versions noted more, which nobody needs any more.
constexpr const wchar_t* formerNotes[] = {L"SHOWNRECORDS", L"LAYERSSETHERE"};

void readVariable(ZrDbImpDatabase& database, ZrDbDwgFiler& filer)
{
    const ZrString name = filer.readText();
    const std::uint8_t kind = filer.readByte();
    const std::uint64_t size = filer.readUInt();
    // Checked before the memory is asked for, as a damaged size could be enormous.
    if (size > filer.bytesLeft())
        filer.setFilerStatus(Zorv::eUnreadable);
    Bytes bytes(filer.filerStatus() == Zorv::eOk ? size : 0);
    filer.readBytes(bytes.data(), bytes.size());

    // The value gets a filer of its own. Whatever becomes of it, the outer filer already stands at
    // the next variable.
    ObjectFiler value(database);
    value.beginReading(bytes.data(), bytes.size());
    if (const auto* const note =
            std::ranges::find_if(notes, [&](const Note& each) { return name == each.name; });
        note != std::end(notes))
        return note->read(database, value);
    if (std::ranges::any_of(formerNotes, [&](const wchar_t* note) { return name == note; }))
        return;
    const ZrHdrMethod* const known = zrdbName2HdrMethod()->lookupHdrMethod(name);
    // A known name with another kind is kept as bytes too, rather than read as something that it
    // isn't.
    if (!known || known->kind != kind) {
        database.source().foreignVariables.push_back({name, kind, std::move(bytes)});
        return;
    }
    ZrDbHeaderValue setting = known->get(database.header());
    readValue(value, setting);
    if (value.filerStatus() == Zorv::eOk && known->set(database.header(), setting) != Zorv::eOk)
        database.source().wrongVariables.push_back(name); // out of range: the usual value stays
}

} // namespace

void writeHeader(ZrDbImpDatabase& database, ZrDbDwgFiler& filer)
{
    filer.writeUInt(database.handseed());
    filer.writeText(database.comments);
    // The counts here and below must match what the loops write, or the reader takes the following
    // bytes for something else.
    filer.writeUInt(std::size(knownObjects) + symbolKinds);
    for (const KnownObject& known : knownObjects) {
        filer.writeText(known.name);
        filer.writeHardPointerId(database.*known.id);
    }
    for (std::size_t kind = 0; kind < symbolKinds; ++kind) {
        filer.writeText(tableName(kind));
        filer.writeHardPointerId(database.table(static_cast<SymbolKind>(kind)));
    }

    const ZrNameToHdrMethod& variables = *zrdbName2HdrMethod();
    const std::vector<ForeignVariable>& foreign = database.source().foreignVariables;
    filer.writeUInt(static_cast<std::size_t>(variables.end() - variables.begin()) + foreign.size() +
                    std::size(notes));
    const auto write = [&](const ZrString& name, int kind, const unsigned char* bytes, std::size_t size) {
        filer.writeText(name);
        filer.writeByte(static_cast<std::uint8_t>(kind));
        filer.writeUInt(size);
        filer.writeBytes(bytes, size);
    };
    // Values are written here first, because their size goes before them in the file; with it a
    // reader can step over what it doesn't know.
    ObjectFiler value(database);
    for (const ZrHdrMethod& variable : variables) {
        value.beginWriting();
        writeValue(value, variable.get(database.header()));
        write(variable.undo.name, variable.kind, value.data(), value.size());
    }
    for (const Note& note : notes) {
        value.beginWriting();
        note.write(database, value);
        // Notes go out as text whatever they hold. Their kind isn't compared on reading, as
        // readVariable finds them by name first.
        write(note.name, ZrHdrMethod::kText, value.data(), value.size());
    }
    for (const ForeignVariable& variable : foreign)
        write(variable.name, variable.kind, variable.value.data(), variable.value.size());
}

void readHeader(ZrDbImpDatabase& database, ZrDbDwgFiler& filer)
{
    // A seed at or above the limit is ignored, and the database keeps the one it has.
    if (const std::uint64_t seed = filer.readUInt(); seed < highestHandle)
        database.setHandseed(seed);
    database.comments = filer.readText();
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left) {
        ZrDbObjectId* const place = findPlace(database, filer.readText());
        // Read also when the name is unknown, to reach the next entry.
        const ZrDbObjectId id = filer.readHardPointerId();
        if (place)
            *place = id;
    }
    for (std::uint64_t left = filer.readUInt(); left && filer.filerStatus() == Zorv::eOk; --left)
        readVariable(database, filer);
}

} // namespace zr
