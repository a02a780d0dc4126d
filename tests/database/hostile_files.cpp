// Files whose checks are right and whose contents are nonsense: they open in part or not at all, and nothing
// worse.
#include <cstring>
#include <filesystem>
#include <fstream>
#include <random>

#include "database/drawing_files.h"
#include "database/dynamic_blocks.h"
#include "database/file/drawing_file.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocManager.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbTable.h"
#include "database/ZrDwgFileHandle.h"
#include "drawing.h"

namespace
{

using Contents = std::vector<std::pair<zr::Section, zr::Bytes>>;

// Damages one section's contents in one of four ways: a changed byte, a run of 0xFF, a cut, or an
// inserted run of one value. The choices come from the generator passed in, so a test that seeds
// it can repeat the damage.
void spoil(zr::Bytes& bytes, std::mt19937& random)
{
    // An earlier cut at place 0 can leave a section empty, and the next hit may choose it again.
    // Without this return the place would be taken modulo zero.
    if (bytes.empty())
        return;
    // Two times in three the place lies within the first 200 bytes, otherwise anywhere. In a
    // section of 50 bytes both ranges are the same, and the place stays below the size either way.
    const std::size_t place =
        random() % (random() % 3 ? std::min<std::size_t>(bytes.size(), 200) : bytes.size());
    const auto value = static_cast<unsigned char>(random());
    switch (random() % 4) {
    case 0: bytes[place] = value; break;
    case 1:
        // The run stops at the end of the section: with 105 bytes and place 100, five bytes are
        // filled instead of ten.
        std::fill_n(bytes.begin() + static_cast<long>(place), std::min<std::size_t>(10, bytes.size() - place),
                    0xFF);
        break;
    // The place is below the size, so this shortens the section by at least one byte; place 0
    // empties it.
    case 2: bytes.resize(place); break;
    // Between 0 and 19 copies of the value go in, pushing the rest back. With 0 the hit changes
    // nothing.
    default: bytes.insert(bytes.begin() + static_cast<long>(place), random() % 20, value);
    }
}

// Builds a file in memory: the head, the sections in the order given, then the root that lists
// them. The checks are computed here, over the contents as they are now, so spoilt contents still
// get past them and reach the code that interprets them. The head is taken by value, as its root
// and checks are replaced.
std::string pack(const Contents& contents, zr::FileHead head)
{
    // Room for the head comes first, so that file.size() is a section's offset from the start of
    // the file. The head itself is copied in at the end, when its values are known.
    std::string file(sizeof head, '\0');
    std::vector<zr::Section> sections;
    const auto append = [&](const zr::Bytes& packed) {
        zr::SectionHead section;
        std::memcpy(&section, packed.data(), sizeof section);
        // The offset is read before the bytes are appended, so it is where this section starts.
        sections.push_back({section.kind, section.key, file.size(), section.storedSize, section.fullSize});
        file.append(packed.begin(), packed.end());
        return section.check;
    };
    for (const auto& [section, bytes] : contents)
        append(zr::packSection(section.kind, section.key, bytes));
    head.root = file.size();
    // The root is packed before append runs, so it lists the sections placed so far and not
    // itself. It is packed from a copy of the list, which append then extends.
    head.rootCheck = append(zr::packRoot(std::vector(sections)));
    // Comes after root and rootCheck are set, so that the check is made from the head as it will
    // be written.
    head.check = head.computeCheck();
    std::memcpy(file.data(), &head, sizeof head);
    return file;
}

// Uses a drawing that may hold nonsense: extents, layer, dependencies, exploded tables and the
// network of constraints. Results are ignored, since the point is that these calls return at all.
void lookAtAll(ZrDbDatabase& drawing)
{
    for (ZrDbStub* stub = zrdbSpaceOf(drawing.modelSpaceId())->first(true); stub;
         stub = ZrDbSpace::next(stub, true)) {
        const ZrDbObjectPointer<ZrDbEntity> entity(stub);
        ZrDbExtents extents;
        // An object that can't be opened as an entity leaves the pointer empty and is passed over.
        if (entity) {
            entity->getGeomExtents(extents);
            entity->layer();
            ZrDbAssocDependency::notifyDependenciesOnObject(entity);
            ZrArray<void*> pieces;
            // The pieces belong to no drawing, so they are deleted here.
            if (ZrDbTable::cast(entity.object()) && entity->explode(pieces) == Zorv::eOk)
                for (void* const piece : pieces)
                    delete static_cast<ZrDbEntity*>(piece);
        }
    }
    // Runs after the loop, when the dependencies on the entities have been notified.
    ZrDbAssocManager::evaluateTopLevelNetwork(&drawing);
}

// Ties the lines into a chain: each one from the second on starts where the one before ends, and
// has a distance ruled by a variable. Twenty lines give 19 pairs and so 38 rules. The array must
// not be empty, as its first line leads to the drawing.
void constrain(const ZrDbObjectIdArray& lines)
{
    using Rule = ZrDbAssocConstraint;
    using Part = ZrDbConstrainedGeometry;
    const ZrDbObjectPointer<ZrDbAssocNetwork> network(
        ZrDbAssocNetwork::getInstanceFromObject(lines[0].database()->modelSpaceId(), true), ZrDb::kForWrite);
    ZrDbObjectId length, twice, id;
    // addAction fills in the ids that the rules below refer to, so both variables are added before
    // the rules are made. The second is an expression of the first: 5 gives 10.
    network->addAction(new ZrDbAssocVariable(L"d1", L"5"), length);
    network->addAction(new ZrDbAssocVariable(L"d2", L"2*d1"), twice);
    auto* const group = new ZrDbAssoc2dConstraintGroup;
    std::vector<Rule> rules;
    for (int i = 1; i < lines.length(); ++i) {
        rules.push_back({Rule::Coincident, {lines[i - 1], 0, Part::End}, {lines[i], 0, Part::Start}});
        // Odd lines use d1 and even ones d2, so the distances asked for go 5, 10, 5, 10.
        rules.push_back({.kind = Rule::Distance, .first = {lines[i]}, .variable = i % 2 ? length : twice});
    }
    group->setConstraints(rules);
    network->addAction(group, id);
}

} // namespace

// Fills one drawing with many kinds of objects that refer to each other, saves it and keeps the
// contents of its sections in memory. Then every seed spoils a copy of these, packs it with
// matching checks, and tries to read, use and save the result.
TEST_F(Drawing, NonsenseInFilesHarmsNobody)
{
    // The process id keeps runs at the same time out of each other's folder.
    const std::string folder =
        std::filesystem::temp_directory_path() / ("zorv-hostile-" + std::to_string(getpid()));
    std::filesystem::create_directory(folder);
    const ZrString plan = zr::fromUtf8(folder + "/plan.dwg"), spoilt = zr::fromUtf8(folder + "/spoilt.dwg");
    ZrDbObjectIdArray lines;
    // Line i goes from (i, 0) to (0, i); the first has no length.
    for (int i = 0; i < 20; ++i)
        lines.append(addLine(i, 0, 0, i));
    auto* const group = new ZrDbGroup(L"all");
    ASSERT_EQ(zrdbAddGroup(&database, group), Zorv::eOk);
    group->append(lines);
    group->close();
    constrain(lines);
    ASSERT_EQ(ZrDbAssocManager::evaluateTopLevelNetwork(&database), Zorv::eOk);
    auto* const block = new ZrDbBlockTableRecord;
    block->setName(L"door");
    {
        const ZrDbObjectPointer<ZrDbBlockTable> blocks(database.tableId(SymbolKind::Block), ZrDb::kForWrite);
        ASSERT_EQ(blocks->add(block), Zorv::eOk);
    }
    block->close();
    auto* const reference = new ZrDbBlockReference({1, 1, 0}, block->objectId());
    // The reference is still needed for its attribute and dictionary, so it is closed further
    // down.
    ASSERT_EQ(zrdbPostToDb(reference, &database, false), Zorv::eOk);
    auto* const attribute = new ZrDbAttribute;
    ASSERT_EQ(reference->appendAttribute(attribute), Zorv::eOk);
    attribute->close();
    reference->createExtensionDictionary();
    reference->close();
    auto* const multiline = new ZrDbMline;
    multiline->setStyle(createDefaultMlineTable(database));
    for (const double x : {0, 40, 50})
        multiline->appendSeg({x, x / 2, 0});
    // Twenty cuts of width 1 in x, two apart. The points lie on the first segment, which rises by
    // half of x up to 40.
    for (double x = 0; x < 40; x += 2)
        multiline->cut({x, x / 2, 0}, {x + 1, x / 2, 0}, true);
    ASSERT_EQ(zrdbPostToDb(multiline, &database), Zorv::eOk);
    auto* const table = new ZrDbTable;
    table->setSize(4, 3);
    table->mergeCells({{0, 0}, {0, 2}});
    table->setTextString({1, 0}, L"=SUM(B2:C4)");
    table->setBlock({1, 1}, {block->objectId(), 0, {}});
    ASSERT_EQ(zrdbPostToDb(table, &database), Zorv::eOk);
    auto* const graph = new ZrDbEvalGraph;
    graph->setVisibilityStates({{L"all", {}}, {L"few", lines}});
    ASSERT_EQ(graph->postToBlock(block->objectId()), Zorv::eOk);
    graph->close();
    database.setIndexctl(3); // by layers and by places

    const auto save = [](ZrDbDatabase& drawing, const ZrString& path) {
        Zorv::ErrorStatus status = Zorv::eOk;
        const auto file = DwgFileInt::openForWrite(path, zrdbCurrentDwgVersion, status);
        return file && zrdbSaveAsDwg(&drawing, *file) == Zorv::eOk ? file->close() : status;
    };
    ASSERT_EQ(save(database, plan), Zorv::eOk);
    Zorv::ErrorStatus status = Zorv::eOk;
    const auto file = zr::DrawingFile::open(plan, false, status);
    Contents whole;
    // The contents are held in memory from here on, so the loop below may save over the plan. The
    // open file still provides the head for pack.
    for (const zr::Section& section : file->sections())
        whole.emplace_back(section, *file->read(section));

    // More and others: ZORV_HOSTILE_SEEDS="400 1000000" for the first and the last.
    unsigned first = 0, last = 400;
    // A single number changes the first seed and leaves the last at 400.
    if (const char* const given = std::getenv("ZORV_HOSTILE_SEEDS"))
        std::sscanf(given, "%u %u", &first, &last);
    unsigned opened = 0;
    for (unsigned seed = first; seed < last; ++seed) {
        // A generator for each seed makes a case repeatable alone, from the number that a failure
        // prints.
        std::mt19937 random(seed);
        // A fresh copy, so that damage doesn't add up from one seed to the next.
        Contents contents = whole;
        // One to three hits, which may fall on the same section.
        for (unsigned hits = 1 + random() % 3; hits; --hits)
            spoil(contents[random() % contents.size()].second, random);
        // The stream is a temporary and closes at the end of this statement, so the file is
        // complete when it is opened below.
        std::ofstream(zr::toUtf8(spoilt), std::ios::binary) << pack(contents, file->state().head);
        // Odd seeds read with recovery, even ones without, so both ways meet spoilt files.
        const auto handle = ZrDwgFileHandle::open(spoilt, seed % 2 ? ZrDwgFileHandle::kRecover : 0, status);
        ZrDbDatabase* found = nullptr;
        // Refusing a file is a proper answer. It just doesn't count as opened.
        if (!handle || zrdbReadDrawing(found, *handle) != Zorv::eOk)
            continue;
        const std::unique_ptr<ZrDbDatabase> drawing(found);
        ++opened;
        drawing->closeInput(true);
        lookAtAll(*drawing);
        // Whatever could be read must also be fit for saving.
        EXPECT_EQ(save(*drawing, plan), Zorv::eOk) << seed;
    }
    // More than half must open, 201 of 400 by default; otherwise a reader that refuses everything
    // would pass.
    EXPECT_GT(opened, (last - first) / 2);
    std::filesystem::remove_all(folder);
}
