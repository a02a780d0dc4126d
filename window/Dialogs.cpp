#include "window/Dialogs.h"

#include "window/MainWindow.h"
#include "window/text.h"

#include "application/host_hooks.h"
#include "hostui/file_requests.h"
#include "hostui/file_types.h"
#include "hostui/host_dialogs.h"

#include <QFileDialog>
#include <QFileInfo>
#include <QInputDialog>
#include <QMessageBox>

namespace
{

using Answer = ZrApHostDialogParams;

template <class Question> class Dialog final : public IZrApHostDialog
{
public:
    using Ask = int (*)(Question& question, MainWindow& window);

    Dialog(Ask ask, MainWindow& window) : m_ask(ask), m_window(window) {}

    int showDialog(ZrApHostDialogParams* params) override
    {
        constexpr int notRun = 1;
        if (!params)
            return notRun;
        m_window.refreshForDialog(); // nothing else does while the core waits for the answer
        params->setReturnCode(m_ask(static_cast<Question&>(*params), m_window));
        return 0;
    }

private:
    Ask m_ask;
    MainWindow& m_window;
};

int askToSave(ZrApSaveModifiedDrawingDialogParams& question, MainWindow& window)
{
    switch (QMessageBox::question(&window, "zorv", shown(question.prompt()),
                                  QMessageBox::Save | QMessageBox::Discard | QMessageBox::Cancel,
                                  QMessageBox::Save)) {
    case QMessageBox::Save: return Answer::kYes;
    case QMessageBox::Discard: return Answer::kNo;
    default: return Answer::kCancelled;
    }
}

// Nobody is asked while there is nothing to choose from.
int askForTemplate(ZrApNewDrawingDialogParams& question, MainWindow& window)
{
    const QDir folder(shown(GetTemplateDir()));
    QStringList choices = folder.entryList({"*.dwt"}, QDir::Files, QDir::Name | QDir::IgnoreCase);
    if (choices.isEmpty())
        return Answer::kAccepted;
    choices.prepend("(empty drawing)");
    const QString before = QFileInfo(shown(question.prevTemplate())).fileName();
    bool isAccepted = false;
    const QString chosen = QInputDialog::getItem(
        &window, "New drawing", "Begin with", choices,
        static_cast<int>(std::max<qsizetype>(choices.indexOf(before), 0)), false, &isAccepted);
    if (!isAccepted)
        return Answer::kCancelled;
    if (chosen != choices[0])
        question.setSelectedTemplate(typed(folder.filePath(chosen)).c_str());
    return Answer::kAccepted;
}

QString filterOf(const ZrApFileSelectDialogParams::FileType& type)
{
    QStringList patterns;
    for (const ZrString& pattern : type.extensions)
        patterns << shown(pattern);
    QString name = shown(type.description);
    name.truncate(name.indexOf(" (") < 0 ? name.size()
                                         : name.indexOf(" (")); // patterns that the text repeats
    return name + " (" + patterns.join(' ') + ")";
}

int askForFile(ZrApFileSelectDialogParams& question, MainWindow& window)
{
    const bool saves = question.flags() & FileRequest::ForSaving;
    QFileDialog dialog(&window, shown(question.dialogCaption()), shown(question.filePath()));
    dialog.setAcceptMode(saves ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    dialog.setFileMode(saves                                          ? QFileDialog::AnyFile
                       : question.flags() & FileRequest::SeveralFiles ? QFileDialog::ExistingFiles
                                                                      : QFileDialog::ExistingFile);
    dialog.setOption(QFileDialog::DontConfirmOverwrite, question.flags() & FileRequest::ReplacesUnasked);
    QStringList filters;
    for (const auto& type : question.fileTypes())
        filters << filterOf(type);
    dialog.setNameFilters(filters);
    const auto followFilter = [&](const QString& filter) {
        const auto at = filters.indexOf(filter);
        if (at < 0 || question.fileTypes()[static_cast<int>(at)].extensions.length() == 0)
            return;
        const QString suffix =
            shown(question.fileTypes()[static_cast<int>(at)].extensions[0]).section('.', -1);
        dialog.setDefaultSuffix(suffix.contains('*') ? QString() : suffix);
    };
    QObject::connect(&dialog, &QFileDialog::filterSelected, &dialog, followFilter);
    const int wanted = question.fileTypeIndex();
    if (!filters.isEmpty()) {
        dialog.selectNameFilter(filters[wanted >= 0 && wanted < filters.size() ? wanted : 0]);
        followFilter(dialog.selectedNameFilter());
    }
    if (!question.initialFileName().empty())
        dialog.selectFile(shown(question.initialFileName()));
    if (dialog.exec() != QDialog::Accepted || dialog.selectedFiles().isEmpty())
        return Answer::kCancelled;

    ZrArray<ZrString> files;
    for (const QString& file : dialog.selectedFiles())
        files.append(typed(file));
    question.setFilePath(files[0]);
    question.setSelectedFiles(files);
    question.setFileTypeIndex(static_cast<int>(filters.indexOf(dialog.selectedNameFilter())));
    return Answer::kAccepted;
}

} // namespace

template <class Kind, class Question> void Dialogs::serve(int (*ask)(Question& question, MainWindow& window))
{
    auto dialog = std::make_shared<Dialog<Question>>(ask, m_window);
    Kind::instance()->setHost(dialog.get());
    m_undo.push_back([dialog] { Kind::instance()->setHost(nullptr); });
}

Dialogs::Dialogs(MainWindow& window) : m_window(window)
{
    serve<ZrApHostDialogSaveModifiedDrawing>(askToSave);
    serve<ZrApHostDialogFileSelect>(askForFile);
    serve<ZrApHostDialogNewDrawing>(askForTemplate);
}

Dialogs::~Dialogs()
{
    for (const auto& undo : m_undo)
        undo();
}
