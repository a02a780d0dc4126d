// PDF files, page by page.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "graphics/pagesink.h"
#include "runtime/ZrString.h"

class PdfFonts;
class PdfPage;

class PdfDocument
{
public:
    PdfDocument();
    ~PdfDocument();
    PdfDocument(const PdfDocument&) = delete;
    PdfDocument& operator=(const PdfDocument&) = delete;

    // Sizes and margins in millimetres. The sink stays good as long as the document; its origin is the corner
    // within the margins.
    VrelPageSink& addPage(double width, double height, double stepsPerMillimetre, double leftMargin = 0,
                          double lowerMargin = 0, bool isUpsideDown = false);
    void setTitle(const std::wstring& title) { m_title = title; }
    // That the first page shows. Without it the file is nobody's, see below.
    void setDrawing(const ZrString& file) { m_drawing = file; }
    // Where the drawing of the first page lies. The file tells whether it is the same, not where that is.
    void setSource(const ZrString& path) { m_source = path; }
    std::string bytes() const;
    bool write(const wchar_t* path) const; // false: the old file is still there

private:
    std::unique_ptr<PdfFonts> m_fonts;
    std::vector<std::unique_ptr<PdfPage>> m_pages;
    std::wstring m_title;
    ZrString m_drawing, m_source;
};

// Whose saves may write it anew; empty: nobody knows. Nothing: another program has made the file, or has
// added to it since, or it holds what the user has chosen.
std::optional<ZrString> drawingOfPdf(const wchar_t* path);
enum class PdfSource {
    Same, // or the file is none
    Another,
    Unknown // it is older than such marks, or another program has written it, or into it
};
PdfSource sourceOfPdf(const wchar_t* path, const ZrString& source);
