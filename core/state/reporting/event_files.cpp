/*
 * Writes an activity event as a JSON file of its own. writeEventFile gets the members from
 * membersOf, which puts both sides into one flat map through addSide: the prefixes Src and Dst
 * keep their members apart, as in SrcPath and DstPath.
 */
#include "reporting/event_files.h"

#include "pal/FileSystem.h"
#include "runtime/utf8.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
void addSide(EventMetadata& members, const ZrString& prefix, const EventSide& side)
{
    const ZrString path = side.path.empty() ? ZrString() : FileSystem::getRealPath(side.path);
    const FileSystem::FileSourceInfo keeper = FileSystem::getFileSourceInfoFromFullPath(path);
    EventMetadata metadata = side.metadata;
    metadata[L"Storage"] = ZrString(keeper.provider.c_str());
    if (!keeper.subscription.empty() && keeper.subscription != L"NULL")
        metadata[L"SubscriptionType"] = ZrString(keeper.subscription.c_str());
    members[prefix + L"VersionId"] = side.versionId;
    members[prefix + L"Type"] = ZrString(L"dwg");
    members[prefix + L"Path"] = path;
    // The metadata goes in as text, JSON within a JSON string, so its quotes are escaped once more
    // in the file. Storage is set above, so this text is never empty.
    members[prefix + L"Metadata"] = onOneLine(metadata);
}
} // namespace

EventMetadata membersOf(const ActivityEvent& event)
{
    EventMetadata members{{L"Op", event.operation},
                          {L"Datetime", event.time},
                          {L"Username", event.userName},
                          {L"Product", event.product}};
    addSide(members, L"Src", event.source);
    addSide(members, L"Dst", event.target);
    return members;
}

bool writeEventFile(const ZrString& folder, const ActivityEvent& event)
{
    const ZrString name = FileSystem::unique_path(L"zr$%%%%%%.json");
    // If the folder can't be made, no file is tried.
    return FileSystem::create_directories(folder) &&
           zr::replaceFile(folder + L"/" + name, zr::toUtf8(asOnlyElement(membersOf(event))));
}
