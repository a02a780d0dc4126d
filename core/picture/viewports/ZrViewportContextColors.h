/*
 * Answers the questions of ZrGiContextualColors2 for one viewport. An object holds no colours,
 * only a pointer to its viewport and some flags, so an answer follows the viewport and the
 * settings without any update. The public getters differ in which private helper they use, and
 * thereby in whether flags count.
 */
#pragma once

#include <optional>

#include "gi/ZrGiContextualColors2.h"

class ZrViewport;

class ZrViewportContextColors : public ZrGiContextualColors2
{
    ZR_RX_MEMBERS(ZrViewportContextColors)

public:
    enum Flag : unsigned { AsOnSheets = 2 }; // lights and cameras, whatever the viewport shows

    explicit ZrViewportContextColors(const ZrViewport* viewport = nullptr) : m_viewport(viewport) {}

    unsigned gridMajorLines() const override;
    unsigned gridMinorLines() const override;
    unsigned gridAxisLines() const override;
    unsigned gridMajorLineTintXYZ() const override;
    unsigned gridMinorLineTintXYZ() const override;
    unsigned gridAxisLineTintXYZ() const override;
    unsigned lightGlyphs() const override;
    unsigned lightHotspot() const override;
    unsigned lightFalloff() const override;
    unsigned lightStartLimit() const override;
    unsigned lightEndLimit() const override;
    unsigned cameraGlyphs() const override;
    unsigned cameraFrustrum() const override;
    unsigned cameraClipping() const override;
    void setContextFlags(unsigned flags, bool on) override;
    // True if at least one of the given bits is set, not only if all are; for 0 it is false.
    bool flagsSet(unsigned flags) const override { return m_flags & flags; }
    ZrCmColor webMeshColor() const override;
    ZrCmColor webMeshMissingColor() const override;
    ZrCmColor lightShapeColor() const override;
    ZrCmColor lightDistanceColor() const override;

private:
    // Of five settings in a row, or four without one for blocks. None: there is no viewport to choose by.
    std::optional<unsigned> settingFrom(unsigned first) const;
    // AsOnSheets goes before the viewport's context; white if there is neither.
    unsigned glyphFrom(unsigned first) const;
    unsigned cameraFrom(unsigned first) const;
    ZrCmColor meshFrom(unsigned first) const;

    // Not owned, and may be null. It is asked again for each colour, so it must live as long as
    // colours are wanted.
    const ZrViewport* m_viewport;
    unsigned m_flags = 0;
};
