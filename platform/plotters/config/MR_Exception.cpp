#include "plotters/config/MR_Exception.h"

#include "runtime/utf8.h"

std::wstring convertExceptionMessageToWStr(std::string_view text)
{
    return zr::fromUtf8(text).c_str();
}

MR_Exception::MR_Exception(unsigned long module, unsigned code, const Where& where)
    : m_module(module), m_code(code), m_argument(std::get<3>(where)),
      m_location(std::string(std::get<0>(where)) + ' ' + std::string(std::get<1>(where)) + " ln " +
                 std::to_string(std::get<2>(where)))
{
}

static MR_Err_Handler_Context contextOf(const MR_Exception& exception)
{
    return {exception.location(), exception.argument()};
}

int MR_Error_Handler::handle_error(const MR_Exception& exception)
{
    constexpr int noQuestion = 2;
    switch (exception.preferredHandler()) {
    case MR_Exception::Info: info(exception); return noQuestion;
    case MR_Exception::Warning: return warning(exception);
    case MR_Exception::ARIError: return ARI_error(exception);
    case MR_Exception::SevereError: severe_error(exception); return noQuestion;
    case MR_Exception::TerminalError: terminal_error(exception); return noQuestion;
    case MR_Exception::None: return 0;
    default: return error(exception);
    }
}

void MR_Error_Handler::info(const MR_Exception& exception)
{
    LogPath(exception.paths());
    info(exception.module(), exception.code(), contextOf(exception));
}

int MR_Error_Handler::warning(const MR_Exception& exception)
{
    LogPath(exception.paths());
    return warning(exception.module(), exception.code(), contextOf(exception));
}

int MR_Error_Handler::error(const MR_Exception& exception)
{
    LogPath(exception.paths());
    return error(exception.module(), exception.code(), contextOf(exception));
}

int MR_Error_Handler::ARI_error(const MR_Exception& exception)
{
    LogPath(exception.paths());
    return ARI_error(exception.module(), exception.code(), contextOf(exception));
}

void MR_Error_Handler::severe_error(const MR_Exception& exception)
{
    LogPath(exception.paths());
    severe_error(exception.module(), exception.code(), contextOf(exception));
}

void MR_Error_Handler::terminal_error(const MR_Exception& exception)
{
    LogPath(exception.paths());
    terminal_error(exception.module(), exception.code(), contextOf(exception));
}
