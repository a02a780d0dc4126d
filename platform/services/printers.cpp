/*
 * Lists printers and their papers, prints files and asks for a printer's state, all through CUPS.
 * Each task opens a Connection, which first probes the service and holds null if nobody answers;
 * the tasks then return empty results or false instead of waiting. A service that stays silent
 * sets silentUntil, which all later connections respect until it has passed. Sizes are kept in
 * hundredths of a millimetre as CUPS counts them, and turned into millimetres for callers.
 */
#include "plotters/manager/print_service.h"

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstring>
#include <cups/cups.h>
#include <cups/pwg.h>
#include <memory>
#include <sstream>
#include <string_view>

#include "runtime/units.h"
#include "runtime/utf8.h"

namespace
{

using Clock = std::chrono::steady_clock;

constexpr int patience = 2, patienceForJobs = 30; // seconds for an answer
constexpr double hundredths = 0.01;               // of a millimetre: papers are measured in them

Clock::time_point silentUntil; // nobody waits for a dead service twice

void noteSilence()
{
    // For a minute isAwake says no without touching the network, so lists come back empty and jobs
    // fail at once.
    constexpr std::chrono::seconds rest{60};
    silentUntil = Clock::now() + rest;
}

http_t* connect(int seconds)
{
    constexpr int blocks = 1, thousandths = 1000;
    // Seconds become milliseconds here. Null when no connection is made; otherwise the caller
    // closes it.
    return httpConnect2(cupsServer(), ippPort(), nullptr, AF_UNSPEC, cupsEncryption(), blocks,
                        seconds * thousandths, nullptr);
}

// Requests are repeated when nobody answers, so one is tried first that nobody repeats.
bool isAwake()
{
    constexpr int thousandths = 1000;
    constexpr std::chrono::milliseconds unnoticed{300};
    const Clock::time_point start = Clock::now();
    if (start < silentUntil)
        return false;
    http_t* const http = connect(patience);
    // It is enough that some reply begins within the time; what it says doesn't matter.
    const bool answers = http && httpHead(http, "/") == 0 && httpWait(http, patience * thousandths);
    // The reply is left unread, so this connection can't serve for real requests and Connection
    // opens another. Closing null does nothing.
    httpClose(http);
    // A refusal after 5 ms leaves the next call free to try again, while a wait of the full 2
    // seconds brings the pause.
    if (!answers && Clock::now() - start > unnoticed) // one that is gone says so at once, and may come back
        noteSilence();
    return answers;
}

class Connection
{
public:
    explicit Connection(int seconds) : m_http(isAwake() ? connect(seconds) : nullptr)
    {
        // From here on, each wait for an answer ends in giveUp after that many seconds.
        if (m_http)
            httpSetTimeout(m_http, seconds, giveUp, nullptr);
    }
    ~Connection() { httpClose(m_http); }
    Connection(const Connection&) = delete;
    Connection& operator=(const Connection&) = delete;

    http_t* get() const { return m_http; } // null: there is no service

private:
    static int giveUp(http_t*, void*)
    {
        noteSilence();
        // Zero tells CUPS to stop waiting; anything else would make it wait again.
        return 0;
    }

    http_t* const m_http;
};

class Printers
{
public:
    explicit Printers(const Connection& service)
        : m_count(service.get() ? cupsGetDests2(service.get(), &m_all) : 0)
    {
    }
    ~Printers() { cupsFreeDests(m_count, m_all); }
    Printers(const Printers&) = delete;
    Printers& operator=(const Printers&) = delete;

    cups_dest_t* begin() const { return m_all; }
    cups_dest_t* end() const { return m_all + m_count; }

private:
    // Must be declared before m_count: members are initialised in this order, and m_count's
    // initialiser fills this pointer. The other way round, the null would wipe out the list just
    // fetched.
    cups_dest_t* m_all = nullptr;
    int m_count;
};

std::wstring wide(const char* text)
{
    // CUPS gives null for what a printer doesn't tell; callers get an empty text.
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

// "A4 (210 x 297 mm)". The service's own names are made for programs.
std::wstring titleOf(const cups_size_t& paper)
{
    // A standard paper of nearly the same size lends its exact measures, so rounding by a driver
    // doesn't show in the title.
    const pwg_media_t* const known = pwgMediaForSize(paper.width, paper.length);
    const int width = known ? known->width : paper.width, length = known ? known->length : paper.length;
    const auto size = [&](double unit, const wchar_t* name) {
        const auto number = [&](int hundredth) {
            constexpr double step = 0.01;
            std::wostringstream text;
            // To two decimals: a width of 21000 is "210" in millimetres, and 21590 is "8.5" in
            // inches.
            text << std::round(hundredth * hundredths / unit / step) * step;
            return text.str();
        };
        return number(width) + L" x " + number(length) + name;
    };
    // The standard names end in their unit, as in "na_letter_8.5x11in", which tells in what the
    // paper is usually measured.
    const bool isInInches = known && std::string_view(known->pwg).ends_with("in");
    const std::wstring measures = isInInches ? size(zr::inch, L" in") : size(1, L" mm");
    const bool isBorderless = !paper.left && !paper.right && !paper.bottom && !paper.top;
    std::wstring name;
    // Names like "4x6" would only repeat the measures, so one with an x is not taken.
    if (known && known->ppd && !std::strchr(known->ppd, 'x'))
        name = wide(known->ppd);
    if (isBorderless)
        name += name.empty() ? L"Borderless" : L" borderless";
    // Gives "A4 borderless (210 x 297 mm)", or the measures alone if there is nothing to put
    // before them.
    return name.empty() ? measures : name + L" (" + measures + L")";
}

std::vector<SystemPrinter> askForPrinters()
{
    std::vector<SystemPrinter> printers;
    const Connection service(patience);
    // The strings are copied into the result, as the list and all it points to are freed after the
    // loop.
    for (const cups_dest_t& printer : Printers(service))
        printers.push_back({nameOf(printer), option(printer, "printer-make-and-model"),
                            option(printer, "printer-location"), wide(cupsServer()),
                            printer.is_default != 0});
    return printers;
}

// As the service knows it: by its own name, or by one that tells the size.
std::string paperOf(const PrintJob& job)
{
    const std::string name = zr::toUtf8(job.paper);
    if (pwgMediaForPWG(name.c_str()))
        return name;
    const auto length = [](double millimetres) {
        // Rounded, not cut: 210 / 0.01 may come out just below 21000.
        return static_cast<int>(std::lround(millimetres / hundredths));
    };
    const pwg_media_t* const paper = pwgMediaForSize(length(job.width), length(job.height));
    // Empty when no paper fits; send then leaves the choice to the printer.
    return paper ? paper->pwg : "";
}

// The names of papers say nothing of margins to all drivers.
std::string borderlessPaper(const PrintJob& job)
{
    std::ostringstream paper;
    // For A4 this begins "{media-size={x-dimension=21000 y-dimension=29700}", followed by the four
    // margins of zero.
    paper << "{media-size={x-dimension=" << std::lround(job.width / hundredths)
          << " y-dimension=" << std::lround(job.height / hundredths) << "}";
    for (const char* const side : {"top", "bottom", "left", "right"})
        paper << " media-" << side << "-margin=0";
    return paper.str() + "}";
}

// Tray, both sides, grey: what the user has set for this printer. What would change the size of the plot
// isn't meant for drawings.
int addOptionsOf(const Connection& service, const std::wstring& name, int count, cups_option_t** options)
{
    constexpr std::string_view ofOtherPages[] = {"PageSize", "PageRegion",   "media",     "media-col",
                                                 "scaling",  "fitplot",      "number-up", "fit-to-page",
                                                 "copies",   "print-scaling"};
    // Compared with the full name, so "Office/draft" brings its own settings and not those of
    // "Office".
    for (const cups_dest_t& printer : Printers(service))
        if (nameOf(printer) == name)
            for (int i = 0; i < printer.num_options; ++i)
                if (const cups_option_t& each = printer.options[i];
                    std::ranges::find(ofOtherPages, each.name) == std::end(ofOtherPages))
                    count = cupsAddOption(each.name, each.value, count, options);
    return count;
}

// Without the name of its settings: "Office/draft" prints on "Office".
std::string queueOf(const std::wstring& printer)
{
    // Without a slash, find gives npos and the whole name remains.
    return zr::toUtf8(printer.substr(0, printer.find(L'/')).c_str());
}

std::vector<SystemPrinter> allPrinters()
{
    constexpr std::chrono::seconds fresh{5};
    static std::vector<SystemPrinter> known;
    static Clock::time_point askedAt;
    // The zero time means never asked. The clock is read again after the answer, so a slow one is
    // still fresh for five seconds. An empty list is kept as long as a full one.
    if (askedAt == Clock::time_point() || Clock::now() - askedAt > fresh) {
        known = askForPrinters();
        askedAt = Clock::now();
    }
    return known;
}

std::vector<SystemPaper> allPapers(const std::wstring& name)
{
    std::vector<SystemPaper> papers;
    const Connection service(patience);
    http_t* const http = service.get();
    for (cups_dest_t& printer : Printers(service)) {
        if (nameOf(printer) != name)
            continue;
        const std::unique_ptr<cups_dinfo_t, decltype(&cupsFreeDestInfo)> info(
            cupsCopyDestInfo(http, &printer), cupsFreeDestInfo);
        // Without details there are no papers to tell, and the name won't come up again.
        if (!info)
            break;
        cups_size_t size, usual;
        // Usual is filled only if this succeeds, so hasUsual must be tested before its name is
        // compared below.
        const bool hasUsual = cupsGetDestMediaDefault(http, &printer, info.get(), 0, &usual) != 0;
        const int count = cupsGetDestMediaCount(http, &printer, info.get(), 0);
        for (int i = 0; i < count; ++i)
            if (cupsGetDestMediaByIndex(http, &printer, info.get(), i, 0, &size))
                papers.push_back({wide(size.media), titleOf(size), size.width * hundredths,
                                  size.length * hundredths, size.left * hundredths, size.bottom * hundredths,
                                  size.right * hundredths, size.top * hundredths,
                                  hasUsual && !std::strcmp(size.media, usual.media)});
        break;
    }
    return papers;
}

// On the paper that the page was made for, and as large as it is: else the service shrinks it to the usual
// one.
bool send(const PrintJob& job)
{
    const Connection service(patienceForJobs);
    cups_option_t* options = nullptr;
    // The user's settings come first: adding an option of the same name replaces it, so what the
    // job demands below wins.
    int count = addOptionsOf(service, job.printer, 0, &options);
    // A count of zero or less prints one copy.
    count = cupsAddOption("copies", std::to_string(std::max(job.copies, 1)).c_str(), count, &options);
    count = cupsAddOption("print-scaling", "none", count, &options);
    if (job.isBorderless)
        count = cupsAddOption("media-col", borderlessPaper(job).c_str(), count, &options);
    else if (const std::string paper = paperOf(job); !paper.empty())
        count = cupsAddOption("media", paper.c_str(), count, &options);
    // The number of the job, or 0 if it wasn't taken. True therefore means that the service has
    // accepted the job, not that it is printed.
    const int number = service.get() ? cupsPrintFile2(service.get(), queueOf(job.printer).c_str(),
                                                      zr::toUtf8(job.file).c_str(),
                                                      zr::toUtf8(job.title).c_str(), count, options)
                                     : 0;
    cupsFreeOptions(count, options);
    return number != 0;
}

PrinterState askForState(const std::wstring& printer)
{
    const Connection service(patience);
    // An empty state, as nothing is known of the printer.
    if (!service.get())
        return {};
    char address[HTTP_MAX_URI];
    // Assembled by CUPS, which encodes characters of the queue's name that an address can't hold.
    httpAssembleURIf(HTTP_URI_CODING_ALL, address, sizeof address, "ipp", nullptr, "localhost", 0,
                     "/printers/%s", queueOf(printer).c_str());
    ipp_t* const question = ippNewRequest(IPP_OP_GET_PRINTER_ATTRIBUTES);
    ippAddString(question, IPP_TAG_OPERATION, IPP_TAG_URI, "printer-uri", nullptr, address);
    // The request is freed by cupsDoRequest, so only the answer needs an owner.
    const std::unique_ptr<ipp_t, decltype(&ippDelete)> answer(cupsDoRequest(service.get(), question, "/"),
                                                              ippDelete);
    // Finds nothing if the answer is null, so a failed request ends like one without a state: the
    // first field is false and the text empty.
    ipp_attribute_t* const state = ippFindAttribute(answer.get(), "printer-state", IPP_TAG_ENUM);
    ipp_attribute_t* const words = ippFindAttribute(answer.get(), "printer-state-message", IPP_TAG_TEXT);
    return {state != nullptr, state && ippGetInteger(state, 0) == IPP_PSTATE_STOPPED,
            words ? wide(ippGetString(words, 0, nullptr)) : std::wstring()};
}

} // namespace

const PrintService* zrPrintService()
{
    static constexpr PrintService service{allPrinters, allPapers, send, askForState};
    return &service;
}
