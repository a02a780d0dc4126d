// Names for logs aren't made yet, so a log has to be given one.
#include "settings/log_files.h"

bool LogFile::GenerateName(ZrString&, ZrApDocument*)
{
    return false;
}

int LogFile::OpenAll()
{
    return 0;
}

int LogFile::CloseAll()
{
    return 0;
}
