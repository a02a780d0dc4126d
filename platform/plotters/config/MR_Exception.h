// What goes wrong with plot devices, and who is told.
#pragma once

#include <exception>
#include <string>
#include <string_view>
#include <tuple>
#include <vector>

std::wstring convertExceptionMessageToWStr(std::string_view text);

class MR_Exception : public std::exception
{
public:
    enum Handler : int {
        Info = 0,
        Warning = 1,
        Error = 2,
        ARIError = 3,
        SevereError = 4,
        TerminalError = 5,
        None = 6
    };
    // Function, source file, line, and what it is about.
    using Where = std::tuple<std::string_view, std::string_view, unsigned, std::wstring_view>;

    MR_Exception(unsigned long module, unsigned code, const Where& where);

    const char* what() const noexcept override { return m_location.c_str(); }
    virtual Handler preferredHandler() const { return Error; }

    unsigned long module() const { return m_module; }
    unsigned code() const { return m_code; } // number of the message
    const std::wstring& argument() const { return m_argument; }
    const std::string& location() const { return m_location; }
    const std::vector<std::wstring>& paths() const { return m_paths; } // places that it passed since
    void addPath(std::string_view place) { m_paths.push_back(convertExceptionMessageToWStr(place)); }

private:
    unsigned long m_module;
    unsigned m_code;
    std::wstring m_argument;
    std::string m_location;
    std::vector<std::wstring> m_paths;
};

template <MR_Exception::Handler handler> class MR_Exception_Type : public MR_Exception
{
public:
    using MR_Exception::MR_Exception;
    Handler preferredHandler() const override { return handler; }
};

struct MR_Err_Handler_Context {
    MR_Err_Handler_Context(std::string_view narrow, std::wstring_view wide) : wide(wide), narrow(narrow) {}

    std::wstring wide;  // what it is about
    std::string narrow; // where it happened
};

class MR_Error_Handler
{
public:
    using Context = MR_Err_Handler_Context;

    virtual ~MR_Error_Handler() = default;
    virtual void info(unsigned long module, unsigned code, const Context& context) = 0;
    virtual int warning(unsigned long module, unsigned code, const Context& context) = 0;
    virtual int error(unsigned long module, unsigned code, const Context& context) = 0;
    virtual int ARI_error(unsigned long module, unsigned code, const Context& context) = 0;
    virtual void severe_error(unsigned long module, unsigned code, const Context& context) = 0;
    virtual void terminal_error(unsigned long module, unsigned code, const Context& context) = 0;
    virtual void LogPath(const std::vector<std::wstring>& paths) = 0;
    virtual bool get_quiet_mode() const = 0;
    virtual void set_quiet_mode(bool quiet) = 0;

    // As the exception prefers: the user's answer, 2 where there is none to give, 0 for one that nobody hears
    // of.
    int handle_error(const MR_Exception& exception);
    void info(const MR_Exception& exception);
    int warning(const MR_Exception& exception);
    int error(const MR_Exception& exception);
    int ARI_error(const MR_Exception& exception);
    void severe_error(const MR_Exception& exception);
    void terminal_error(const MR_Exception& exception);
};
