/*
 * Asks for a name under which to save and replaces the whole file at that path, telling the user
 * when the writing fails.
 */
#include "solidediting/private/written_file.h"

#include "application/messages.h"
#include "application/open_file.h"
#include "application/say.h"
#include "hostui/file_requests.h"
#include "pal/FileSystem.h"
#include "solidediting/message_names.h"

ZrString askFileToWrite(unsigned title, unsigned question, const wchar_t* extension, const wchar_t* all)
{
    ZrString usual, name;
    GetDefaultNameFromDocName(extension, usual);
    const int answer = askFileName(rcCoreMsg(title), usual, all ? all : extension, FileRequest::ForSaving,
                                   rcCoreMsg(question), nullptr, name);
    // The usual name counts only if it was accepted as it stood; any answer but these two gives an
    // empty string.
    return answer == FileRequest::Default ? usual : answer == FileRequest::Given ? name : ZrString();
}

bool writeWholeFile(const ZrString& path, std::string_view bytes)
{
    const bool isWritten = zr::replaceFile(path, bytes);
    if (!isWritten)
        say(Message::FileNotWritten, path);
    return isWritten;
}
