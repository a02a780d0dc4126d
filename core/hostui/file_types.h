// The types of files that a dialog offers, and all else that goes to it and comes back.
#pragma once

#include <vector>

#include "hostui/host_dialogs.h"
#include "runtime/ZrArray.h"

class ZrApHostDialogFileSelect : public ZrApHostDialogOf<ZrApHostDialogFileSelect>
{
};

class ZrApFileSelectDialogParams : public ZrApHostDialogParams
{
public:
    struct FileType {
        ZrArray<ZrString> extensions; // patterns: "*.dwg"
        ZrString description;
        bool isDefault = false;
    };

    unsigned flags = 0; // FileRequest
    int fileTypeIndex = -1;
    ZrString dialogCaption;
    ZrString dialogName;
    ZrString filePath; // the folder; afterwards the file
    ZrString initialFileName;
    bool treatFilesReadOnly = false;
    ZrArray<ZrString> selectedFiles;
    ZrApFileSelectExtraData* extraData = nullptr;
    ZrArray<FileType> fileTypes;

    // Extensions and defaults are separated by ";", descriptions by "|"; an empty one joins its extension to
    // the type before. Without descriptions the known types have theirs.
    static ZrArray<FileType> convertTypeTagStrings(const wchar_t* extensions, const wchar_t* descriptions,
                                                   const wchar_t* defaults);
};

// Pieces of a list, empty ones too; a separator in front separates nothing.
std::vector<ZrString> splitTypes(const ZrString& list, wchar_t separator);
