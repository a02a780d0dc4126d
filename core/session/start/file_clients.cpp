// Files that the user chooses or a drawing names: applications may know better than a dialog and a folder.
#include "hostui/file_requests.h"
#include "hostui/file_types.h"
#include "start/private/host_services.h"

using Status = Zorv::ErrorStatus;

Status ZorvHostApplicationServices::registerSelectFileCallback(const wchar_t* application,
                                                               ZrDbSelectFileCallback callback,
                                                               bool unregister, bool asPrimary)
{
    return m_fileSelectors.change(application, callback, unregister, asPrimary);
}

const wchar_t* ZorvHostApplicationServices::primaryClientForSelectFileCallback() const
{
    return m_fileSelectors.primary();
}

Status ZorvHostApplicationServices::getRegisteredSelectFileClients(ZrArray<const wchar_t*>& names) const
{
    m_fileSelectors.appendNames(names);
    return Zorv::eOk;
}

// The first application that doesn't decline has answered, whatever it says; else the program's dialog comes.
Status ZorvHostApplicationServices::selectFile(ZrDbFileSelection& selection)
{
    for (const ZrDbSelectFileCallback select : m_fileSelectors.callbacks())
        if (select(selection) != Zorv::eDeclined)
            return selection.fileName.empty() ? Zorv::eNoFileChosen : Zorv::eOk;
    const int answer = runFileDialog(
        selection.flags, selection.title, selection.folder, selection.initialName, selection.fileTypes,
        selection.fileName, &selection.fileTypeIndex, &selection.isReadOnly,
        selection.descriptions.empty() ? nullptr : selection.descriptions.c_str(), &selection.files,
        selection.dialogName, nullptr, selection.extraData);
    return answer == ZrApHostDialogParams::kAccepted ? Zorv::eOk : Zorv::eNoFileChosen;
}

Status ZorvHostApplicationServices::registerMapFileCallback(const wchar_t* application,
                                                            ZrDbMapFileCallback callback, bool unregister,
                                                            bool asPrimary)
{
    return m_fileMappers.change(application, callback, unregister, asPrimary);
}

const wchar_t* ZorvHostApplicationServices::primaryClientForMapFileCallback() const
{
    return m_fileMappers.primary();
}

Status ZorvHostApplicationServices::getRegisteredFileMapClients(ZrArray<const wchar_t*>& names) const
{
    m_fileMappers.appendNames(names);
    return Zorv::eOk;
}

bool ZorvHostApplicationServices::setMapFlag(bool map)
{
    m_mapsFiles = map;
    return true;
}

Status ZorvHostApplicationServices::registerMapFileNotification(const wchar_t* application,
                                                                ZrDbMapFileNotification callback,
                                                                bool unregister)
{
    return m_fileMapListeners.change(application, callback, unregister);
}

Status ZorvHostApplicationServices::mapFile(ZrString& newName, const wchar_t* name, int context,
                                            void* parameter)
{
    if (!std::exchange(m_mapsFiles, true))
        return Zorv::eDeclined;
    for (const ZrDbMapFileCallback map : m_fileMappers.callbacks()) {
        if (map(newName, name, context, parameter) == Zorv::eDeclined)
            continue;
        return sendMapFileNotification(name, newName, context, parameter);
    }
    return Zorv::eDeclined;
}

Status ZorvHostApplicationServices::sendMapFileNotification(const wchar_t* name, const wchar_t* newName,
                                                            int context, void* parameter) const
{
    for (const ZrDbMapFileNotification tell : m_fileMapListeners.callbacks())
        tell(name, newName, context, parameter);
    return Zorv::eOk;
}
