#include "modules/application/path_diagnostic.h"

#include <memory>

#include "database/classic_files.h"
#include "runtime/ZrString.h"

void exercise_file_object()
{
    using File = std::unique_ptr<AFILE, decltype(&cfclose)>;
    const File report(AFILE::openUnlinked(L"pathtest.out", L"w"), &cfclose);
    const File instructions(AFILE::open(L"pathtest.in1", L"r"), &cfclose);
    wchar_t line[2048];
    while (report && instructions && afgets(line, std::size(line), instructions.get()))
        if (*line != L'#' && *line != L'\n') {
            afprintf(report.get(), L"\nUnknown operation %s\n", ZrString(line).trim());
            return;
        }
}
