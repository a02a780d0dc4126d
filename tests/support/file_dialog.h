/*
 * Takes the place of the file dialog's host while it exists, and accepts each request at once with
 * `answer`, both as the path and as the one selected file. The offered types and the folder are
 * noted before the path is overwritten, so that a test can check afterwards what the user would
 * have seen.
 */
#pragma once

#include "hostui/file_types.h"

// Answers each dialog that asks for a file with the next name.
class FileDialog : public IZrApHostDialog
{
public:
    FileDialog() { ZrApHostDialogFileSelect::instance()->setHost(this); }
    ~FileDialog() { ZrApHostDialogFileSelect::instance()->setHost(nullptr); }
    int showDialog(ZrApHostDialogParams* params) override
    {
        auto& request = static_cast<ZrApFileSelectDialogParams&>(*params);
        types = request.fileTypes();
        folder = request.filePath();
        request.setFilePath(answer);
        ZrArray<ZrString> files;
        files.append(answer);
        request.setSelectedFiles(files);
        if (type >= 0)
            request.setFileTypeIndex(type);
        request.setReturnCode(ZrApHostDialogParams::kAccepted);
        return 0;
    }

    ZrString answer = L"chosen", folder;
    int type = -1; // the offered one
    ZrArray<ZrApFileSelectDialogParams::FileType> types;
};
