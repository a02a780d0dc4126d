#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "surfaces/message_names.h"
#include "surfaces/private/paths.h"
#include "surfaces/profiles.h"
#include "surfaces/surface_commands.h"

namespace
{
enum class Way { Sections, Path, Ruled, None };

Way askWay()
{
    switch (askKeyword(Message::AskLoftWay, Message::LoftKeywords)) {
    case 1: return Way::Path;
    case 2:
    case UDStatus::Null: return Way::Sections;
    case 3: return Way::Ruled;
    default: return Way::None;
    }
}

} // namespace

void loftCommand()
{
    const std::vector<Profile> sections = askProfiles(Message::AskLoftSections, Takes::OpenToo);
    if (sections.size() < 2)
        return sections.empty() ? void() : say(Message::TooFewSections);
    const Way way = askWay();
    const std::unique_ptr<ZrGeCurve3d> path =
        way == Way::Path ? askPath(Message::AskLoftPath, sections) : nullptr;
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (way == Way::None || (way == Way::Path && !path) || !kernel)
        return;
    const Line along = path ? Line{path.get()} : Line();
    std::vector<zr::SharedShape> areas;
    std::vector<Line> lines;
    for (const Profile& section : sections) {
        lines.push_back(section.line());
        if (section.area)
            areas.push_back(section.area->shape());
    }
    makeOne(sections, areas.size() == sections.size() ? kernel->lofted(areas, along, way == Way::Ruled)
                                                      : kernel->loftedLines(lines, along, way == Way::Ruled));
}
