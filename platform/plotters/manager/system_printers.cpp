#include "plotters/manager/system_printers.h"

#include <algorithm>
#include <cstring>
#include <cups/cups.h>
#include <memory>

#include "runtime/utf8.h"

namespace
{

class Printers
{
public:
    Printers() : m_count(cupsGetDests2(CUPS_HTTP_DEFAULT, &m_all)) {}
    ~Printers() { cupsFreeDests(m_count, m_all); }
    Printers(const Printers&) = delete;
    Printers& operator=(const Printers&) = delete;

    cups_dest_t* begin() const { return m_all; }
    cups_dest_t* end() const { return m_all + m_count; }

private:
    cups_dest_t* m_all = nullptr;
    int m_count;
};

std::wstring wide(const char* text)
{
    return zr::fromUtf8(text ? text : "").c_str();
}

// A printer may be there several times, with other settings: "Office/draft".
std::wstring nameOf(const cups_dest_t& printer)
{
    return wide(printer.name) + (printer.instance ? L"/" + wide(printer.instance) : std::wstring());
}

std::wstring option(const cups_dest_t& printer, const char* name)
{
    return wide(cupsGetOption(name, printer.num_options, printer.options));
}

} // namespace

std::vector<SystemPrinter> systemPrinters()
{
    std::vector<SystemPrinter> printers;
    for (const cups_dest_t& printer : Printers())
        printers.push_back({nameOf(printer), option(printer, "printer-make-and-model"),
                            option(printer, "printer-location"), wide(cupsServer()),
                            printer.is_default != 0});
    return printers;
}

std::vector<SystemPaper> papersOf(const std::wstring& name)
{
    std::vector<SystemPaper> papers;
    constexpr double unit = 0.01; // sizes come in hundredths of a millimetre
    for (cups_dest_t& printer : Printers()) {
        if (nameOf(printer) != name)
            continue;
        const std::unique_ptr<cups_dinfo_t, decltype(&cupsFreeDestInfo)> info(
            cupsCopyDestInfo(CUPS_HTTP_DEFAULT, &printer), cupsFreeDestInfo);
        if (!info)
            break;
        cups_size_t size, usual;
        const bool hasUsual =
            cupsGetDestMediaDefault(CUPS_HTTP_DEFAULT, &printer, info.get(), 0, &usual) != 0;
        const int count = cupsGetDestMediaCount(CUPS_HTTP_DEFAULT, &printer, info.get(), 0);
        for (int i = 0; i < count; ++i)
            if (cupsGetDestMediaByIndex(CUPS_HTTP_DEFAULT, &printer, info.get(), i, 0, &size))
                papers.push_back({wide(size.media), size.width * unit, size.length * unit, size.left * unit,
                                  size.bottom * unit, size.right * unit, size.top * unit,
                                  hasUsual && !std::strcmp(size.media, usual.media)});
        break;
    }
    return papers;
}

bool printFile(const std::wstring& printer, const std::wstring& file, const std::wstring& title, int copies)
{
    cups_option_t* options = nullptr;
    const int count = cupsAddOption("copies", std::to_string(std::max(copies, 1)).c_str(), 0, &options);
    const int job = cupsPrintFile(zr::toUtf8(printer).c_str(), zr::toUtf8(file).c_str(),
                                  zr::toUtf8(title).c_str(), count, options);
    cupsFreeOptions(count, options);
    return job != 0;
}
