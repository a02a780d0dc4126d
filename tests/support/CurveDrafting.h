// What stands in model space, one line of text for each curve.
#pragma once

#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbRay.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbSolid.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbSpline.h"
#include "runtime/ZrPoint.h"
#include "viewports/ZrViewport.h"

#include <cmath>
#include <sstream>

// Writes model space as text, so that a test can compare a whole drawing with one string.
// expectOfEach() gives each case a fresh drawing, types its input, compares what the reader
// returns and closes the drawing again. drawn() can serve as that reader: it walks the space and
// picks the wording by the class of the entity. The pointing helpers go through the current
// viewport, so they take coordinates of the drawing and follow its view.
class CurveDrafting : public Drafting
{
protected:
    Pixel pixelAt(double x, double y)
    {
        const ZrPoint<int> place = GetCurVP()->displayToPixel({x, y});
        // The viewport's rows and the mouse's rows count from opposite edges. In a picture 600
        // high, row 0 becomes 599 and row 599 becomes 0.
        return {place.x, pictureHeight() - 1 - place.y};
    }
    void moveTo(double x, double y) { move(pixelAt(x, y)); }
    void clickAt(double x, double y)
    {
        // The core handles the move and waits again before the click. The pixel is then worked out
        // anew, so the click still hits the point if the move has changed the view.
        moveTo(x, y);
        click(pixelAt(x, y));
    }

    // Typed in a drawing of its own each; then the program asks for the next command.
    template <class Cases, class Read> void expectOfEach(const Cases& cases, Read read)
    {
        for (const auto& [typed, expected] : cases) {
            newDrawing();
            type(typed);
            // type() returns only when the core waits again, so the reader sees the finished
            // result. It must run before close(), while the drawing is still in front.
            EXPECT_EQ(read(), expected) << typed;
            EXPECT_EQ(prompt(), "Command: ") << typed;
            close();
        }
    }

    std::string drawn()
    {
        std::ostringstream text;
        // Each point brings its own leading space, so the branches add none before it. Z is left
        // out.
        const auto point = [&](const ZrGePoint3d& p) { text << ' ' << rounded(p.x) << ',' << rounded(p.y); };
        ZrDbQuickSpaceIterator walk;
        for (walk.setSpace(database()->modelSpaceId()); walk.currentStub(); walk.nextStub()) {
            const ZrDbEntity* const entity = walk.impEntity();
            // The first cast that succeeds takes the entity. A cast also accepts derived classes,
            // so a new branch for a derived class must stand before the one for its base.
            if (const auto* straight = ZrDbLine::cast(entity)) {
                text << "line";
                point(straight->startPoint());
                point(straight->endPoint());
            } else if (const auto* circle = ZrDbCircle::cast(entity)) {
                text << "circle";
                point(circle->center());
                text << " r" << rounded(circle->radius());
            } else if (const auto* arc = ZrDbArc::cast(entity)) {
                text << "arc";
                point(arc->center());
                text << " r" << rounded(arc->radius()) << ' ' << degrees(arc->startAngle()) << '-'
                     << degrees(arc->endAngle());
            } else if (const auto* ellipse = ZrDbEllipse::cast(entity)) {
                text << "ellipse";
                point(ellipse->center());
                text << " ratio " << rounded(ellipse->axisRatio());
                // Only an open ellipse gets its ends, and only if both can be read. A quarter with
                // a half axis of 4 along x reads "ellipse 0,0 ratio 0.5 from 4,0 to 0,2".
                if (ZrGePoint3d start, end; !ellipse->isClosed() &&
                                            ellipse->getStartPoint(start) == Zorv::eOk &&
                                            ellipse->getEndPoint(end) == Zorv::eOk) {
                    text << " from";
                    point(start);
                    text << " to";
                    point(end);
                }
            } else if (const auto* line = ZrDbEndlessLine::cast(entity)) {
                text << "endless";
                point(line->basePoint());
                // Adding the direction to the origin makes it a point that can be written like the
                // others: upwards from 1,1 reads "endless 1,1 0,1".
                point(ZrGePoint3d() + line->direction());
            } else if (const auto* polyline = ZrDbPolyline::cast(entity)) {
                text << (polyline->isClosed() ? "closed" : "open");
                for (unsigned i = 0; i < polyline->numVerts(); ++i) {
                    ZrGePoint3d vertex;
                    double bulge, start, end;
                    polyline->getPointAt(i, vertex);
                    polyline->getBulgeAt(i, bulge);
                    polyline->getWidthsAt(i, start, end);
                    point(vertex);
                    // Bulge and width belong to the segment that starts at this vertex, so they
                    // follow its point without a space. A half circle from 4,0 has bulge 1 and
                    // reads "4,0~1"; a width growing from 0 to 0.5 adds "=0>0.5".
                    if (bulge != 0)
                        text << '~' << rounded(bulge);
                    if (end > 0)
                        text << '=' << rounded(start) << '>' << rounded(end);
                }
            } else if (const auto* old = ZrDb2dPolyline::cast(entity)) {
                text << "old" << (old->isClosed() ? " closed" : "");
                // Here the vertices are objects of their own, so they come through partsOf() and
                // not by index.
                for (const ZrDb2dVertex* const vertex : partsOf<ZrDb2dVertex>(*old)) {
                    point(vertex->position());
                    if (vertex->bulge() != 0)
                        text << '~' << rounded(vertex->bulge());
                    if (vertex->endWidth() > 0)
                        text << '=' << rounded(vertex->startWidth()) << '>' << rounded(vertex->endWidth());
                }
            } else if (const auto* spline = ZrDbSpline::cast(entity)) {
                ZrGePoint3d start, end;
                spline->getStartPoint(start);
                spline->getEndPoint(end);
                text << "spline";
                point(start);
                point(end);
            } else if (const auto* lines = ZrDbMline::cast(entity)) {
                text << "mline" << (lines->closedMline() ? " closed" : "");
                for (int i = 0; i < lines->numVertices(); ++i)
                    point(lines->vertexAt(i));
            } else if (const auto* inSpace = ZrDb3dPolyline::cast(entity)) {
                text << "polyline in space: " << partsOf<ZrDb3dPolylineVertex>(*inSpace).size()
                     << (inSpace->isClosed() ? " closed" : "");
            } else if (const auto* mesh = ZrDbPolygonMesh::cast(entity)) {
                text << "grid of " << mesh->mSize() << " x " << mesh->nSize();
            } else if (const auto* faces = ZrDbPolyFaceMesh::cast(entity)) {
                text << "faces on " << faces->vertexCount() << " points:";
                // The iterator gives points and faces alike; asking for face records drops the
                // points. The numbers of one face are joined by commas and a space parts the
                // faces, as in "1,2,3,4 4,3,5,6".
                for (const ZrDbFaceRecord* const face : partsOf<ZrDbFaceRecord>(*faces))
                    for (int i = 0, number = 0; i < 4 && face->getVertexAt(i, number) == Zorv::eOk; ++i)
                        text << (i ? ',' : ' ') << number;
            } else if (const auto* solid = ZrDbSolid::cast(entity)) {
                text << "solid";
                for (int corner = 0; corner < 4; ++corner) {
                    ZrGePoint3d place;
                    solid->getVertexAt(corner, place);
                    point(place);
                }
            } else if (const auto* face = ZrDbFace::cast(entity)) {
                text << "face";
                for (int corner = 0; corner < 4; ++corner) {
                    ZrGePoint3d place;
                    bool isShown = false;
                    face->getVertexAt(corner, place);
                    face->getEdgeShown(corner, isShown);
                    point(place);
                    // The mark follows the corner with the same number as the edge.
                    text << (isShown ? "" : " hidden");
                }
            } else if (const auto* grid = ZrDbMInsertBlock::cast(entity)) {
                text << grid->columns() << " columns, " << grid->columnStep() << " apart, " << grid->rows()
                     << " rows, " << grid->rowStep() << " apart";
            } else if (const auto* shape = ZrDbShape::cast(entity)) {
                text << "shape " << shape->shapeNumber();
                point(shape->position());
                text << " size " << rounded(shape->size()) << " turned " << degrees(shape->rotation());
            }
            text << '\n';
        }
        return text.str();
    }

    // Collects the parts of one class in the iterator's order, without erased ones. The iterator
    // is freed here; the pointers are plain ones, which the caller must not delete.
    template <class Part, class Whole> static std::vector<const Part*> partsOf(const Whole& whole)
    {
        std::vector<const Part*> parts;
        for (const std::unique_ptr<ZrDbObjectIterator> each(whole.vertexIterator()); !each->done();
             each->step())
            if (const auto* const part = Part::cast(each->entity()); part && !part->isErased())
                parts.push_back(part);
        return parts;
    }

    // Three decimals hide the noise of calculation: 2.34567 gives 2.346. Adding 0.0 turns a
    // negative zero into a plain one, else -0.0001 would be written as "-0".
    static double rounded(double value) { return std::round(value * 1000) / 1000 + 0.0; }

private:
    static double degrees(double radians) { return rounded(radians * 180 / M_PI); }
};
