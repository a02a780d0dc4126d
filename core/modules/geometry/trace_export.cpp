/*
 * Writes traced chains as one JSON text and puts it into a file in a single call.
 * export_vertex_chain_list builds the whole text in memory, with the objects of a chain named by
 * nameOf and its curves written by the overloads of write.
 */
#include "modules/geometry/trace_export.h"

#include <filesystem>
#include <sstream>

#include "database/ZrDbHandle.h"
#include "pal/FileSystem.h"
#include "runtime/utf8.h"
#include "runtime/ZrRxClass.h"

namespace
{
void write(std::ostream& out, const char* name, ZrGePoint2d point)
{
    // The text ends in a comma, so another member has to follow; for a curve that is the length,
    // which closes the object.
    out << "\"" << name << "\":[" << point.x << "," << point.y << "],";
}

void write(std::ostream& out, const ZrGeCurve2d& curve)
{
    const auto* const arc = dynamic_cast<const ZrGeCircArc2d*>(&curve);
    const ZrGeInterval range = curve.interval();
    out << "{\"type\":\""
        << (!arc              ? curve.type() == ZrGe::kLineSeg2d ? "line" : "curve"
            : arc->isClosed() ? "circle"
                              : "arc")
        << "\",";
    write(out, "from", curve.startPoint());
    write(out, "to", curve.endPoint());
    if (arc) {
        write(out, "center", arc->center());
        out << "\"radius\":" << arc->radius() << ",\"clockwise\":" << (arc->isClockWise() ? "true" : "false")
            << ",";
    }
    out << "\"length\":" << curve.length(range.lowerBound(), range.upperBound()) << "}";
}

// By handle and class: "4E_ZrDbLine".
std::string nameOf(ZrDbObjectId id)
{
    const ZrRxClass* const kind = id.objectClass();
    return zr::toUtf8(ZrString::format(L"%s_%s", id.handle().toString(), kind ? kind->name() : L""));
}
} // namespace

bool export_vertex_chain_list(const std::vector<TracedLoop>& chains, std::string path)
{
    std::ostringstream out;
    // Seventeen significant digits are enough to read the same double back.
    out.precision(17);
    out << "{\"vertex_chain_list\":[";
    for (const TracedLoop& chain : chains) {
        // The loop variable is a reference, so comparing addresses finds the first chain even if
        // another has equal contents.
        out << (&chain == &chains.front() ? "" : ",") << "{\"objects\":[";
        for (const ZrDbObjectId id : chain.objects)
            out << (id == chain.objects.first() ? "" : ",") << "\"" << nameOf(id) << "\"";
        out << "],\"curves\":[";
        for (const auto& curve : chain.curves) {
            out << (&curve == &chain.curves.front() ? "" : ",");
            write(out, *curve);
        }
        out << "]}";
    }
    out << "]}";
    // "out/trace.txt" becomes "out/trace.json"; a name without an extension gets one.
    const auto file = std::filesystem::path(path).replace_extension(".json");
    return zr::replaceFile(zr::fromUtf8(file.string()), out.str());
}
