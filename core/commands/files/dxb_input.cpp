// Reads drawing-exchange binary files: lines, circles, polylines and their like, in small records that follow
// one another. Programs that alias files start hand over what they have drawn in this form.
#include <bit>
#include <cmath>
#include <cstring>
#include <numbers>

#include "application/current_drawing.h"
#include "application/say.h"
#include "blocks/block_references.h"
#include "blocks/message_names.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_names.h"
#include "database/symbol_tables.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbTrace.h"
#include "drawing/new_curves.h"
#include "files/audit.h"
#include "files/exchange_files.h"
#include "files/message_names.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"
#include "properties/layer_names.h"
#include "regeneration/append.h"
#include "runtime/code_pages.h"
#include "settings/search_path.h"
#include "variables/system_variables.h"

namespace
{
constexpr std::string_view header("Zorvexa DXB 1.0\r\n\x1A\0", 19);

struct Figure {
    std::unique_ptr<ZrDbEntity> entity;
    int layer; // -1: the current one
    int colour;
};

// Braces read both points in the order of the file.
struct Edge {
    ZrGePoint3d from, to;
};

// Reads all of a file before anything of it comes into the drawing. Points in it are the user's.
class DxbReader
{
public:
    DxbReader(std::string bytes, bool forBlock) : m_bytes(std::move(bytes)), m_forBlock(forBlock) {}

    bool read(); // false: the file is damaged, and the user was told where

    std::vector<Figure> figures;
    std::vector<ZrString> layers; // in the order in which they are named
    ZrGePoint3d base;             // of the block

private:
    struct Record {
        unsigned char code;
        void (DxbReader::*read)();
    };
    static const Record records[];

    void fail(FailureText why = {}, const auto&... what)
    {
        if (!m_failed && why)
            say(why, what...);
        m_failed = true;
    }

    // After a failure all of these answer 0.
    template <class Value> Value take();
    int word() { return take<std::int16_t>(); }
    double finite(double value);
    double real() { return finite(take<double>()); }
    double number() { return finite((m_isReal ? real() : word()) * m_scale); }
    double angle(); // radians
    double bulge() { return m_isReal ? real() : take<std::int32_t>() / 65536.0; }
    ZrGePoint3d flatPoint() { return {number(), number(), m_elevation}; }
    ZrGePoint3d point() { return {number(), number(), number()}; }

    void add(std::unique_ptr<ZrDbEntity> entity);
    void addLine(const Edge& line);
    template <class Area> void addArea(Edge first);

    void line() { addLine({flatPoint(), flatPoint()}); }
    void spaceLine() { addLine({point(), point()}); }
    void lineOn() { addLine({m_lineEnd, flatPoint()}); }
    void spaceLineOn() { addLine({m_lineEnd, point()}); }
    void dot();
    void circle();
    void arc();
    void trace() { addArea<ZrDbTrace>({flatPoint(), flatPoint()}); }
    void traceOn() { addArea<ZrDbTrace>(m_areaEnd); }
    void solid() { addArea<ZrDbSolid>({flatPoint(), flatPoint()}); }
    void face();
    void polyline();
    void scale() { m_scale = real(); }
    void layer();
    void blockBase();
    void numberMode() { m_isReal = word() != 0; }
    void colour();

    const std::string m_bytes;
    const bool m_forBlock;
    std::size_t m_at = header.size();
    bool m_failed = false;

    double m_elevation = 0; // of flat figures
    double m_scale = 1;
    bool m_isReal = false; // numbers are reals, not integers
    int m_layer = -1;
    int m_colour = 0;
    ZrGePoint3d m_lineEnd; // where the next line can go on, or trace
    Edge m_areaEnd;
};

const DxbReader::Record DxbReader::records[] = {
    {1, &DxbReader::line},      {2, &DxbReader::dot},          {3, &DxbReader::circle},
    {8, &DxbReader::arc},       {9, &DxbReader::trace},        {11, &DxbReader::solid},
    {19, &DxbReader::polyline}, {21, &DxbReader::spaceLine},   {22, &DxbReader::face},
    {128, &DxbReader::scale},   {129, &DxbReader::layer},      {130, &DxbReader::lineOn},
    {131, &DxbReader::traceOn}, {132, &DxbReader::blockBase},  {135, &DxbReader::numberMode},
    {136, &DxbReader::colour},  {137, &DxbReader::spaceLineOn}};

ZrGePoint3d worldPoint(ZrGePoint3d users)
{
    zrdbUcs2Wcs(users);
    return users;
}

ZrGePoint3d planePoint(ZrGePoint3d users)
{
    cvutl(users.data(), users.data());
    return users;
}

int currentColour()
{
    return curDwg->cecolor().colorIndex();
}

// ---- Values

template <class Value> Value DxbReader::take()
{
    static_assert(std::endian::native == std::endian::little, "files have the low byte first");
    Value value{};
    if (m_bytes.size() - m_at < sizeof value)
        fail();
    if (!m_failed) {
        std::memcpy(&value, m_bytes.data() + m_at, sizeof value);
        m_at += sizeof value;
    }
    return value;
}

double DxbReader::finite(double value)
{
    if (std::isfinite(value))
        return value;
    fail();
    return 0;
}

double DxbReader::angle()
{
    constexpr double millionths = 1e-6;
    return (m_isReal ? real() : take<std::int32_t>() * millionths) * std::numbers::pi / 180;
}

// ---- Figures

void DxbReader::add(std::unique_ptr<ZrDbEntity> entity)
{
    if (!m_failed)
        figures.push_back({std::move(entity), m_layer, m_colour});
}

void DxbReader::addLine(const Edge& line)
{
    auto made = std::make_unique<ZrDbLine>(worldPoint(line.from), worldPoint(line.to));
    made->setNormal(planeNormal());
    m_lineEnd = line.to;
    add(std::move(made));
}

template <class Area> void DxbReader::addArea(Edge first)
{
    m_areaEnd = {flatPoint(), flatPoint()};
    auto made = std::make_unique<Area>(planePoint(first.from), planePoint(first.to),
                                       planePoint(m_areaEnd.from), planePoint(m_areaEnd.to));
    made->setNormal(planeNormal());
    add(std::move(made));
}

void DxbReader::dot()
{
    auto made = std::make_unique<ZrDbPoint>(worldPoint(flatPoint()));
    made->setNormal(planeNormal());
    add(std::move(made));
}

// Circles, arcs and polylines lie in the user's plane, whatever the elevation. Those without a size are left
// out.
void DxbReader::circle()
{
    const ZrGePoint3d centre{number(), number(), 0};
    if (const double radius = number(); radius > 0)
        add(std::make_unique<ZrDbCircle>(worldPoint(centre), planeNormal(), radius));
}

void DxbReader::arc()
{
    const ZrGePoint3d centre{number(), number(), 0};
    const double radius = number();
    const double start = angle(), end = angle();
    if (radius > 0)
        add(std::make_unique<ZrDbArc>(worldPoint(centre), planeNormal(), radius, angleInPlane(start),
                                      angleInPlane(end)));
}

void DxbReader::face()
{
    const ZrGePoint3d corners[] = {point(), point(), point(), point()};
    add(std::make_unique<ZrDbFace>(worldPoint(corners[0]), worldPoint(corners[1]), worldPoint(corners[2]),
                                   worldPoint(corners[3])));
}

void DxbReader::polyline()
{
    enum Code { EndOfData = 0, End = 17, Vertex = 20, Bulge = 133, Width = 134 };
    enum Flag { Closed = 1, LinetypeRunsOn = 128 };

    const int flags = word();
    auto made = std::make_unique<ZrDb2dPolyline>();
    made->setNormal(planeNormal());
    made->setElevation(planePoint({}).z);
    if (flags & Closed)
        made->makeClosed();
    if (flags & LinetypeRunsOn)
        made->setLinetypeGenerationOn();

    std::vector<std::unique_ptr<ZrDb2dVertex>> vertices;
    double startWidth = 0, endWidth = 0;
    while (!m_failed) {
        switch (const int code = take<unsigned char>()) {
        case Vertex: {
            const ZrGePoint3d place = planePoint({number(), number(), 0});
            vertices.push_back(
                std::make_unique<ZrDb2dVertex>(ZrGePoint3d(place.x, place.y, 0), 0, startWidth, endWidth));
            break;
        }
        case Bulge:
            if (const double value = bulge(); !vertices.empty())
                vertices.back()->setBulge(value);
            break;
        case Width:
            startWidth = number();
            endWidth = number();
            if (vertices.empty()) {
                made->setNewStartWidth(startWidth);
                made->setNewEndWidth(endWidth);
            } else {
                vertices.back()->setStartWidth(startWidth);
                vertices.back()->setEndWidth(endWidth);
            }
            break;
        case End:
            if (vertices.size() < 2)
                return fail(Message::DxbPolylineTooShort);
            for (auto& vertex : vertices)
                made->appendVertex(vertex.release());
            return add(std::move(made));
        case EndOfData: return fail(); // and the polyline has no end
        default: fail(Message::DxbUnknownInPolyline, code);
        }
    }
}

// ---- What holds for the figures that follow

void DxbReader::layer()
{
    constexpr std::size_t longest = 248;
    const std::string_view rest = std::string_view(m_bytes).substr(m_at);
    const std::size_t length = rest.find('\0');
    const auto text = [&](std::size_t bytes) {
        return zr::fromCodePage(rest.substr(0, bytes), CodePageId::Western);
    };
    if (std::min(length, rest.size()) > longest)
        return fail(Message::DxbLayerNameTooLong, text(longest));
    if (length == std::string_view::npos) {
        m_at = m_bytes.size();
        return fail();
    }
    const ZrString name = text(length);
    m_at += length + 1;
    if (layerNamed(name).isNull() && !zrdbIsValidSymbolName(name, false))
        return fail(Message::DxbLayerUnusable, name);
    m_layer = static_cast<int>(layers.size());
    layers.push_back(name);
}

void DxbReader::blockBase()
{
    base = {number(), number(), 0};
    if (m_forBlock && !figures.empty())
        fail(Message::DxbBaseTooLate);
}

void DxbReader::colour()
{
    constexpr int byLayer = 256;
    const int index = word();
    m_colour = index < 0 || index > byLayer ? currentColour() : index;
}

bool DxbReader::read()
{
    if (!m_bytes.starts_with(header))
        fail(Message::NotADxbFile);
    m_elevation = currentElevation();
    m_colour = currentColour();
    while (!m_failed) {
        const int code = take<unsigned char>();
        if (code == 0)
            break;
        const auto record = std::ranges::find(records, code, &Record::code);
        if (record == std::end(records))
            fail(Message::DxbUnknownRecord, code);
        else
            (this->*record->read)();
    }
    if (m_failed)
        say(Message::DxbStopsAtByte, static_cast<long>(m_at));
    return !m_failed;
}

// ---- Into the drawing

bool draw(DxbReader& file, const ZrString& blockName)
{
    ZrDbObjectPointer<ZrDbBlockTableRecord> block;
    if (!blockName.empty() && !file.figures.empty()) {
        block = ZrDbObjectPointer<ZrDbBlockTableRecord>(newBlock(blockName), ZrDb::kForWrite);
        if (!block) {
            say(Message::BlockNameInvalid, blockName);
            return false;
        }
        block->setOrigin(worldPoint(file.base));
    }
    std::vector<ZrDbObjectId> layers;
    for (const ZrString& name : file.layers) {
        const ZrDbObjectId known = layerNamed(name);
        layers.push_back(known.isNull() ? makeLayer(name) : known);
    }
    for (Figure& figure : file.figures) {
        setEntityDefaultProps(figure.entity.get());
        figure.entity->setColorIndex(figure.colour);
        if (figure.layer >= 0)
            figure.entity->setLayer(layers[figure.layer]);
        if (!block) {
            if (apndrZrDbEntity(figure.entity.release()) != Zorv::eOk)
                return false;
        } else if (block->appendZrDbEntity(figure.entity.get()) == Zorv::eOk) {
            figure.entity.release()->close();
        }
    }
    return true;
}
} // namespace

bool dxbin(const wchar_t* fileName, const ZrString& blockName)
{
    ZrString path;
    std::string bytes;
    if (!MainSearchPath::FindOnly(MainSearchPath::kExactExtension | MainSearchPath::kShowFolders, fileName,
                                  L"dxb", &path, 0))
        return false;
    if (!zr::readFile(path, bytes)) {
        say(Message::NotADxbFile);
        return false;
    }
    DxbReader file(std::move(bytes), !blockName.empty());
    return file.read() && draw(file, blockName);
}

void dxbincmd()
{
    ZrString name;
    if (askFileName(rcCoreMsg(Message::DxbInputTitle), nullptr, L"dxb", FileRequest::ForOpening,
                    rcCoreMsg(Message::AskDxbInput), nullptr, name) == FileRequest::Given &&
        dxbin(name))
        auditWhatCameIn();
}
