/*
 * Turns the objects of a selection set into faces and sends them, with the layers and the blocks
 * around them, to a temporary file, a registered module or both. SceneWriter acts as the output of
 * a regeneration: line and face collect an object's faces into groups, and finishGroup numbers the
 * vertices and passes a group to the Receiver. Layers go first, because later records name them by
 * number. The header goes last, into room left at the start, since its counts are known only then.
 */
#include "modules/graphics/entity_faces.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_files.h"
#include "database/classic_names.h"
#include "database/open_objects.h"
#include "database/symbol_tables.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpEntity.h"
#include "database/ZrDbLayerTableRecord.h"
#include "display/ZrDisplay.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "geometry/matrices.h"
#include "gi/colour.h"
#include "graphics/window.h"
#include "modules/commands/command_state.h"
#include "regeneration/layer_colours.h"
#include "regeneration/Output.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "regeneration/segment_output.h"
#include "selected/SSet.h"
#include "spaceviews/private/gathering.h"
#include "spaceviews/RoundedFacets.h"
#include "throat/list_errors.h"
#include "throat/named_sets.h"
#include "viewports/regen_marks.h"
#include "viewports/ZrViewport.h"

namespace
{
// Good for one export: the Receiver takes it and leaves null. It isn't owned, so the module has to
// live until that export is over.
ZrReCallout* callout = nullptr;

// Room for the header and the 32 bytes of the colour table, which finish fills in at the end.
constexpr long long afterHeader = sizeof(SceneHeader) + 32;

// Where the records go: the file, the module that wants them, or both.
class Receiver
{
public:
    Receiver() : m_module(std::exchange(callout, nullptr))
    {
        // A file is opened unless a module wants the records for itself alone. Without a file
        // m_isGood stays true, since only file operations change it.
        if (!m_module || m_module->flags & ZrReCallout::AlsoWritesFile) {
            constexpr bool reads = true, isBinary = true, keepsName = true;
            m_file = openTempFileOnDisk(L"ENT2FACE", nullptr, reads, isBinary, keepsName);
            m_isGood = m_file && m_file->seek(afterHeader);
        }
    }
    ~Receiver()
    {
        // finish sets m_file to null when it closes the file, so this removes only what an early
        // end or an exception left over.
        if (m_file)
            cfunlink(m_file); // it isn't whole
    }
    Receiver(const Receiver&) = delete;
    Receiver& operator=(const Receiver&) = delete;

    ZrReCallout* module() const { return m_module; }
    bool isGood() const { return m_isGood; }

    template <class Record> void write(const Record& record) { write(&record, sizeof record); }
    void write(const void* bytes, std::size_t size)
    {
        // One short write makes m_isGood false for the rest of the export.
        if (m_file)
            m_isGood = m_file->write(bytes, size) == size && m_isGood;
    }

    bool finish(const SceneHeader& header, const std::array<unsigned char, 32>& colours, ZrString& path)
    {
        if (m_module)
            m_module->end(&header);
        if (!m_file)
            return m_isGood;
        m_isGood = m_file->seek(0) && m_isGood;
        write(header);
        write(colours);
        if (!m_isGood)
            return false;
        path = m_file->path();
        return std::exchange(m_file, nullptr)->close() == 0;
    }

private:
    ZrReCallout* const m_module;
    AFILE* m_file = nullptr;
    bool m_isGood = true;
};

// Each place once, in the order in which they come; with normals once for each direction there.
class Vertices
{
public:
    // Gives the number of a vertex and adds it if it is new. With normals, a place met with two
    // directions, as at the edge of a box, gets two numbers. Calls with and without a normal
    // mustn't be mixed in one object, as m_normals runs parallel to the places only if each has
    // one.
    int of(const ZrGePoint3d& place, const ZrGeVector3d* normal)
    {
        // The angle is about 0.00002 radians, so normals more than some 0.001 degrees apart count
        // as different. This presumes unit vectors.
        constexpr double alike = 0.9999999998; // cosine
        const std::array<double, 3> key{snapped(place.x), snapped(place.y), snapped(place.z)};
        std::vector<int>& there = m_known[key];
        for (const int each : there)
            if (!normal || m_normals[static_cast<std::size_t>(each)].dotProduct(*normal) > alike)
                return each;
        // count() has to be read before the coordinates go in: with two places stored it gives 2,
        // the index of the third.
        there.push_back(count());
        m_places.insert(m_places.end(), key.begin(), key.end());
        if (normal)
            m_normals.push_back(*normal);
        return there.back();
    }
    int count() const { return static_cast<int>(m_places.size() / 3); }
    const double* place(int index) const { return &m_places[3 * static_cast<std::size_t>(index)]; }
    const double* places() const { return m_places.data(); }
    const std::vector<ZrGeVector3d>& normals() const { return m_normals; }

private:
    // Brings tiny values to plain 0, so 1e-31 and 0 share a key. Other coordinates must be exactly
    // equal to count as one place.
    static double snapped(double value) { return std::fabs(value) < 1e-30 ? 0 : value; }

    std::map<std::array<double, 3>, std::vector<int>> m_known;
    std::vector<double> m_places;
    std::vector<ZrGeVector3d> m_normals;
};

ZrCmEntityColor colourOf(ComplexColor colour)
{
    // ByLayer is no colour by itself; the layer's index in the cache leads to the one that is
    // seen.
    if (colour.method() == ComplexColor::ByLayer)
        colour = layerCache()[static_cast<int>(colour.layerIndex())].colour;
    ZrCmEntityColor seen;
    seen.setRGBM(colour.word);
    return seen;
}

// Of a block itself; what is in it has colours of its own.
ZrCmEntityColor colourOf(const ZrDbEntity& entity)
{
    const ZrCmEntityColor own = entity.color().entityColor();
    return own.isByLayer() ? colourOf(layerCache()[layerCache().indexOf(entity.layerId())].colour) : own;
}

// m_context is given this object as its output, so regenEntity in write calls back line and face.
// Meant for one call of write, as the header, the layer numbers and the Receiver aren't reset.
class SceneWriter final : private Output
{
public:
    SceneWriter(ZrViewport& viewport, bool isSmooth)
        : m_viewport(viewport), m_isSmooth(isSmooth), m_context({.output = this})
    {
    }

    bool write(const SSet& objects, ZrString& path)
    {
        m_header.background = ZrDisplay::curDisplay()->window().m_background;
        writeLayers();
        // Marks the viewport for hidden lines while the loop runs; the guard sets Screen on the
        // way out, also after an exception.
        m_viewport.regenMarks().type = RegenMarks::HiddenLines;
        const ZrScopeGuard putBack([&] { m_viewport.regenMarks().type = RegenMarks::Screen; });
        for (const ent_id& each : objects) {
            const bool goesOn = regenEntity(wholeOf(each.entity), m_context);
            // The last group is still open when the regeneration returns. It has to be finished
            // first, as that may open blocks, which leaveBlocks(0) then closes so that the next
            // object starts outside.
            finishGroup();
            leaveBlocks(0);
            if (!goesOn || !m_receiver.isGood())
                break;
        }
        return m_receiver.finish(m_header, m_colours, path);
    }

private:
    // The matrix belongs to the comparison: a reference inside a block that is inserted twice has
    // one id but two values of toWorld.
    struct Block {
        ZrDbObjectId id;
        ZrGeMatrix3d toWorld;
        bool operator==(const Block& other) const { return id == other.id && toWorld == other.toWorld; }
    };
    // Faces of one object, in one colour.
    struct Group {
        std::vector<const ZrGiDrawable*> drawables;
        ComplexColor colour;
        unsigned part = 0;
        std::vector<Block> blocks; // around it, the innermost last
        SceneEntity entity;
        std::vector<std::vector<ZrGePoint3d>> faces;
    };

    // Vertices and attributes stand for what they belong to.
    static ZrDbStub* wholeOf(ZrDbObjectId id)
    {
        // The owner opens as an entity only for parts of another object; otherwise the id itself
        // comes back.
        const ZrDbObjectPointer<ZrDbEntity> entity(id);
        const ZrDbObjectPointer<ZrDbEntity> owner(entity ? entity->ownerId() : ZrDbObjectId());
        return owner ? owner->objectId() : id;
    }

    void writeLayers()
    {
        const ZrDbObjectPointer<ZrDbLayerTable> layers(curDwg->tableId(SymbolKind::Layer));
        for (int i = 0; layers && i < layers->recordCount(); ++i) {
            const ZrDbObjectPointer<ZrDbLayerTableRecord> record(layers->idAt(i));
            if (!record)
                continue;
            const ZrString name = record->getName();
            const SceneLayer layer{'L', static_cast<short>(name.size()), name.c_str()};
            if (m_receiver.module())
                m_receiver.module()->layer(&layer);
            // Written field by field, as the struct holds only a pointer to the name. The length
            // leaves out the closing zero, the bytes include it: a name of 4 characters has length
            // 4 and takes 5 wchar_t.
            m_receiver.write(layer.kind);
            m_receiver.write(layer.length);
            m_receiver.write(layer.name, (name.size() + 1) * sizeof(wchar_t));
            // Numbers run from 0 in table order, without gaps for records that don't open;
            // header.layers is the next number and in the end the count.
            m_layers[layers->idAt(i)] = m_header.layers++;
        }
    }

    // What grows out of lines with thickness.
    void line(const glineseg& piece) override
    {
        if (!m_context.output().isExtruded)
            return;
        const ZrGeVector3d height = thicknessInForce();
        // A line from (0,0,0) to (1,0,0) with height (0,0,5) gives (0,0,0), (1,0,0), (1,0,5),
        // (0,0,5), in order round the edge.
        face({piece.from, piece.to, piece.to + height, piece.from + height});
    }

    void face(const std::vector<ZrGePoint3d>& corners) override
    {
        if (corners.size() < 3 || isOnHiddenLayer(m_context, m_viewport))
            return;
        const ZrRfSubsData& state = m_context.output();
        const auto& drawables = m_context.drawables();
        const bool goesOn = m_group && m_group->colour == state.colour &&
                            m_group->part == state.objectsBegun &&
                            std::ranges::equal(m_group->drawables, drawables);
        if (!goesOn)
            beginGroup(state);
        m_group->faces.push_back(corners);
    }

    void beginGroup(const ZrRfSubsData& state)
    {
        const ZrDbStub* const drawer = m_context.innermost();
        // Has to be settled before finishGroup empties m_group.
        const bool isSameObject = m_group && m_group->part == state.objectsBegun &&
                                  std::ranges::equal(m_group->drawables, m_context.drawables());
        finishGroup();
        m_group.emplace();
        m_group->drawables.assign(m_context.drawables().begin(), m_context.drawables().end());
        m_group->colour = state.colour;
        m_group->part = state.objectsBegun;
        // The last drawable is what is being drawn, so it isn't a block around itself, even if it
        // is a reference. Matrices multiply from the outside in: a move by 10 around a move by 5
        // puts the contents at 15.
        for (const ZrGiDrawable* const each : m_group->drawables)
            if (const auto* const reference = ZrDbBlockReference::cast(each);
                reference && each != m_group->drawables.back())
                m_group->blocks.push_back(
                    {reference->objectId(),
                     (m_group->blocks.empty() ? ZrGeMatrix3d() : m_group->blocks.back().toWorld) *
                         reference->blockTransform()});
        const ZrDbObjectPointer<ZrDbEntity> entity(ZrDbObjectId(const_cast<ZrDbStub*>(drawer)));
        if (entity)
            m_group->entity = recordOf(*entity);
        // The colour and layer in force while drawing replace those from recordOf, since they may
        // differ from the object's own.
        setColour(m_group->entity, colourOf(state.colour));
        m_group->entity.layer = placeOf(layerCache()[state.layer].layer);
        m_group->entity.material =
            reinterpret_cast<std::intptr_t>(static_cast<ZrDbStub*>(m_context.traits().look().material));
        // A further colour in the same object gets a record of its own, marked as a change and not
        // as another object.
        if (isSameObject) {
            m_group->entity.type = SceneEntity::ColourChange;
            m_group->entity.flags |= SceneEntity::IsOtherColour;
        }
    }

    SceneEntity recordOf(const ZrDbEntity& entity)
    {
        SceneEntity record;
        const ZrDbStub& stub = *static_cast<ZrDbStub*>(entity.objectId());
        record.flags = stub.has(ZrDbStubFlag::HasXData) ? SceneEntity::HasXData : 0;
        record.type = static_cast<short>(entity.impEntity()->tcode());
        zrdbGetZdsName(record.name, entity.objectId());
        record.layer = placeOf(static_cast<ZrDbStub*>(entity.layerId()));
        return record;
    }

    // A layer that wasn't written gets 0, which is also the number of the first one.
    int placeOf(ZrDbStub* layer) const
    {
        const auto found = m_layers.find(layer);
        return found == m_layers.end() ? 0 : found->second;
    }

    void setColour(SceneEntity& record, const ZrCmEntityColor& colour)
    {
        record.colour = colour.colorIndex();
        record.colourWord = colour.getRGBM();
        // One bit for each colour index, 256 in 32 bytes: index 10 sets bit 2 of byte 1. The cast
        // makes negative values large, so one test keeps out both ends.
        if (const auto index = static_cast<unsigned>(record.colour); index < 8 * m_colours.size())
            m_colours[index / 8] |= static_cast<unsigned char>(1u << index % 8);
    }

    // --- Blocks

    void enterBlocks(const std::vector<Block>& wanted)
    {
        // Keeps the outer blocks that both lists share. With A, B open and A, C wanted, one is
        // common: B is closed, then C is opened.
        const auto same = std::ranges::mismatch(m_open, wanted, {}, &OpenBlock::block).in1;
        leaveBlocks(static_cast<std::size_t>(same - m_open.begin()));
        for (std::size_t i = m_open.size(); i < wanted.size(); ++i) {
            const ZrDbObjectPointer<ZrDbBlockReference> reference(wanted[i].id);
            OpenBlock now{wanted[i], reference ? recordOf(*reference) : SceneEntity()};
            now.record.kind = 'U';
            now.record.flags |= SceneEntity::HasContents;
            if (reference)
                setColour(now.record, colourOf(*reference));
            double rows[3][4];
            for (unsigned row = 0; row < 3; ++row)
                for (unsigned column = 0; column < 4; ++column)
                    rows[row][column] = now.block.toWorld(row, column);
            SceneTransform transform;
            // The upper three rows are 12 doubles. They start at byte 3 of the array, where a
            // double may not be aligned, so they are copied as bytes.
            std::memcpy(&transform.bytes[3], rows, sizeof rows);
            if (m_receiver.module())
                m_receiver.module()->block(&now.record, &transform, rows);
            m_receiver.write(now.record);
            m_receiver.write(transform);
            ++m_header.records;
            m_open.push_back(now);
        }
    }

    void leaveBlocks(std::size_t left)
    {
        // Innermost first. The closing record repeats the opening one with kind 'O' for 'U', and
        // counts in the header as well.
        for (; m_open.size() > left; m_open.pop_back()) {
            SceneEntity end = m_open.back().record;
            end.kind = 'O';
            if (m_receiver.module())
                m_receiver.module()->block(&end, nullptr, nullptr);
            m_receiver.write(end);
            ++m_header.records;
        }
    }

    // --- Objects

    void finishGroup()
    {
        if (!m_group)
            return;
        const Group group = *std::exchange(m_group, {});
        Vertices vertices;
        std::vector<std::vector<int>> corners;
        if (m_isSmooth)
            takeRounded(group, vertices, corners);
        else
            for (const std::vector<ZrGePoint3d>& face : group.faces) {
                corners.emplace_back();
                for (const ZrGePoint3d& corner : face)
                    corners.back().push_back(vertices.of(corner, nullptr));
            }
        // Tested before enterBlocks, so that a group without faces opens no block.
        if (corners.empty())
            return;
        enterBlocks(group.blocks);
        SceneEntity entity = group.entity;
        entity.flags |= m_isSmooth ? SceneEntity::HasNormals : 0;
        entity.faces = static_cast<int>(corners.size());
        entity.vertices = vertices.count();
        ++m_header.records;
        m_header.faces += entity.faces;
        send(entity, vertices, corners);
    }

    // Triangles, with the directions that the round surface has at their corners.
    static void takeRounded(const Group& group, Vertices& vertices, std::vector<std::vector<int>>& corners)
    {
        RoundedFacets facets;
        for (const std::vector<ZrGePoint3d>& face : group.faces)
            facets.add(face, {});
        for (const RoundedFacets::Facet& each : facets.take()) {
            corners.emplace_back();
            for (std::size_t i = 0; i < each.corners.size(); ++i)
                corners.back().push_back(vertices.of(each.corners[i], &each.normals[i]));
        }
    }

    void send(const SceneEntity& entity, const Vertices& vertices,
              const std::vector<std::vector<int>>& corners)
    {
        std::vector<SceneFace> faces;
        std::vector<const int*> lists;
        for (const std::vector<int>& each : corners) {
            faces.push_back({'P', static_cast<short>(entity.flags & SceneEntity::HasXData), entity.name,
                             entity.layer, entity.colour, entity.colourWord,
                             static_cast<short>(each.size())});
            // The pointers lead into corners, which must stay unchanged until the module has read
            // them.
            lists.push_back(each.data());
        }
        if (ZrReCallout* const module = m_receiver.module()) {
            module->entity(&entity);
            module->vertices(vertices.places());
            if (m_isSmooth)
                module->normals(vertices.normals().front().data());
            module->faces(faces.data(), lists.data());
        }
        m_receiver.write(entity);
        m_receiver.write('V');
        // In the file each place is followed by its normal, while the module gets two separate
        // arrays.
        for (int i = 0; i < vertices.count(); ++i) {
            m_receiver.write(vertices.place(i), 3 * sizeof(double));
            if (m_isSmooth)
                m_receiver.write(vertices.normals()[static_cast<std::size_t>(i)].data(), 3 * sizeof(double));
        }
        // Each face is followed at once by its corners, as many as the count in its record says.
        for (std::size_t i = 0; i < faces.size(); ++i) {
            m_receiver.write(faces[i]);
            for (const int vertex : corners[i])
                m_receiver.write(SceneCorner{'X', vertex});
        }
    }

    struct OpenBlock {
        Block block;
        SceneEntity record;
    };

    ZrViewport& m_viewport;
    const bool m_isSmooth;
    ZrGiContextImp m_context;
    Receiver m_receiver;
    SceneHeader m_header;
    std::array<unsigned char, 32> m_colours{};
    std::map<ZrDbObjectId, int> m_layers;
    // Outermost first. The records are kept so that the closing ones can repeat them.
    std::vector<OpenBlock> m_open;
    std::optional<Group> m_group;
};
} // namespace

// Null withdraws a module that was registered before and not yet used.
int zrreRegisterCallout(ZrReCallout* module)
{
    callout = module;
    return module ? 1 : 0;
}

int zdsi_ent2face(const zds_name* set, ZrString* file, int smooth)
{
    // The early returns come before a Receiver is made, so a registered module stays waiting for
    // the next call.
    if (zredIsDragging())
        return ListStatus::Rejected;
    if (!file) {
        failed(ListError::NoValue);
        return ListStatus::Error;
    }
    file->clear();
    const SSet* const objects = findSelectionSet(set);
    if (!curDwg || !GetCurVP() || !ZrDisplay::curDisplay())
        return ListStatus::Error;
    // A set that isn't found is treated as empty and still gives a scene with the layers. With a
    // module alone the status can be Normal while the path stays empty.
    return SceneWriter(*GetCurVP(), smooth).write(objects ? *objects : SSet(), *file) ? ListStatus::Normal
                                                                                      : ListStatus::Error;
}

int zrreEntityToFaces(const zds_name* set, ZrString* file, int smooth)
{
    const int status = zdsi_ent2face(set, file, smooth);
    // The same export with other numbers: 0 for done, 2 for refused during a drag, 3 for the rest.
    return status == ListStatus::Normal ? 0 : status == ListStatus::Rejected ? 2 : 3;
}
