// Which version of a drawing this user's files last held, kept on this machine only: nothing of it stands in
// the drawings. So the log can tell what others did to a file meanwhile. Any thread, one at a time.
#pragma once

#include <optional>

#include "reporting/event_files.h"

class SavedVersions
{
public:
    // The identifier is the drawing's, which its copies share.
    SavedVersions(const ZrString& folder, const ZrString& drawingId);

    struct Change {
        const wchar_t* operation;
        EventSide before;
        long long time; // seconds since 1970; of a copy or a new name nobody knows it, so it is just now
    };
    std::optional<Change> changeByOthers(const EventSide& now) const; // none: as it was, or never seen
    void note(const EventSide& now);

private:
    struct File {
        ZrString versionId, path;
    };
    ZrString m_file;                  // empty: a drawing without a proper identifier is not followed
    std::map<ZrString, File> m_files; // by the path that holds wherever a share is mounted
};
