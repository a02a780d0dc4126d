#include "application/say.h"
#include "base/codes.h"
#include "input/keyword_question.h"
#include "surfaces/bodies.h"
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
    const Path path = way == Way::Path ? askPath(Message::AskLoftPath, sections) : Path();
    zr::ShapeKernel* const kernel = zr::shapeKernel();
    if (way == Way::None || (way == Way::Path && !path) || !kernel)
        return;
    std::vector<zr::SharedShape> areas;
    zr::SurfaceRecipe surface{
        zr::SurfaceRecipe::Lofted, {way == Way::Ruled ? 1. : 0., path.isReversed ? 1. : 0.}, {}};
    for (const Profile& section : sections) {
        surface.sources.push_back(sourceOf(section.source));
        if (section.area)
            areas.push_back(section.area->shape());
    }
    if (path)
        surface.sources.push_back(sourceOf(path.source, zr::SurfaceSource::Path));
    if (areas.size() != sections.size())
        return makeOne(sections, surface, path.source);
    makeOne(sections, kernel->lofted(areas, path ? Line{path.curve.get()} : Line(), way == Way::Ruled),
            path.source);
}
