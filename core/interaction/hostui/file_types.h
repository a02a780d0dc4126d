// The types of files that a dialog offers, and all else that goes to it and comes back.
#pragma once

#include <vector>

#include "requests/host_dialogs.h"
#include "runtime/ZrArray.h"

ZR_HOST_DIALOG(ZrApHostDialogFileSelect)

// What export and import hand to the dialog that asks for a file.
class ZrApFileSelectExtraData
{
public:
    virtual ~ZrApFileSelectExtraData() = default;
};

class ZrApInternalFlagsFileSelectExtraData : public ZrApFileSelectExtraData
{
public:
    void setIsPreviewEnabled(bool enabled);
    bool getIsPreviewEnabled(bool& enabled) const; // false: nobody said

private:
    bool m_isGiven = false;
    bool m_isEnabled = false;
};

// What else can be said about the drawing that is chosen.
class ZrApOpenDrawingExtraData : public ZrApFileSelectExtraData
{
public:
    bool asksView = false;  // the user wants to choose what he sees first
    bool opensPart = false; // he will say which part
};

class ZrApFileSelectDialogParams : public ZrApHostDialogParams
{
public:
    struct FileType {
        ZrArray<ZrString> extensions; // patterns: "*.dwg"
        ZrString description;
        bool isDefault = false;
    };

    ZR_DIALOG_VALUE(unsigned, flags, setFlags, 0) // FileRequest
    ZR_DIALOG_VALUE(int, fileTypeIndex, setFileTypeIndex, -1)
    ZR_DIALOG_VALUE(ZrString, dialogCaption, setDialogCaption, {})
    ZR_DIALOG_VALUE(ZrString, dialogName, setDialogName, {})
    ZR_DIALOG_VALUE(ZrString, filePath, setFilePath, {}) // the folder; afterwards the file
    ZR_DIALOG_VALUE(ZrString, initialFileName, setInitialFileName, {})
    ZR_DIALOG_VALUE(bool, treatFilesReadOnly, setTreatFilesReadOnly, false)
    ZR_DIALOG_VALUE(ZrArray<ZrString>, selectedFiles, setSelectedFiles, {})
    ZR_DIALOG_VALUE(ZrApFileSelectExtraData*, extraData, setExtraData, nullptr)
    ZR_DIALOG_VALUE(ZrArray<FileType>, fileTypes, setFileTypes, {})

public:
    // Extensions and defaults are separated by ";", descriptions by "|"; an empty one joins its extension to
    // the type before. Without descriptions the known types have theirs.
    static ZrArray<FileType> convertTypeTagStrings(const wchar_t* extensions, const wchar_t* descriptions,
                                                   const wchar_t* defaults);
    // Whether the row of the known types, from 1, has that extension.
    static bool isExtType(const wchar_t* extension, int row);
};

// Pieces of a list, empty ones too; a separator in front separates nothing.
std::vector<ZrString> splitTypes(const ZrString& list, wchar_t separator);
