// One request for a file's name.
#pragma once

#include "hostui/file_requests.h"

class CZrGetFileName
{
public:
    // The first texts become strings of the object; descriptions, selectedFiles and extraData stay
    // pointers to what the caller owns, which must live until the request is done.
    CZrGetFileName(const wchar_t* title, const wchar_t* defaultName, const wchar_t* extensions, int flags,
                   const wchar_t* prompt, const wchar_t* descriptions, ZrArray<ZrString>* selectedFiles,
                   const wchar_t* dialogName, ZrApFileSelectExtraData* extraData)
        : title(title), defaultName(defaultName), extensions(extensions), prompt(prompt),
          dialogName(dialogName), flags(flags), descriptions(descriptions), selectedFiles(selectedFiles),
          extraData(extraData)
    {
    }

    ZrString title, defaultName, extensions, prompt, dialogName;
    int flags;
    const wchar_t* descriptions;
    ZrArray<ZrString>* selectedFiles; // null when only one is wanted
    ZrApFileSelectExtraData* extraData;

    // What the request leaves behind, to be read after it ran. At the start there is no name, and
    // -1 stands for no file type.
    ZrString result;
    bool usedCommandLine = false;
    bool readOnly = false;
    int fileTypeIndex = -1;

    int getFileNameLoop();
    int getFileNameGUI();

private:
    // getFileNameCLI has two results: this value, and a status through its reference.
    enum class Typed { Answer, Again, Cancel };

    bool useCLI() const;
    Typed getFileNameCLI(int& status);
    void parseInputForViewName();
    bool completeFolder();
    void setExtension();
    bool mayReplace() const;

    // Static, so what it takes can't belong to one request but is shared by all of them.
    static bool takeSuppression(); // true: this request goes without a dialog
    bool defaultIsFolder() const;
    void getDirAndFileNames(ZrString& folder, ZrString& name) const;
    bool select(const ZrString& caption, const ZrString& folder, const ZrString& name);
    int giveUp();

    bool m_checkExisting = false;
};
