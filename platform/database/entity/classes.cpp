// Makes the kinds of entities known as soon as the layer is loaded.
#include "database/entity_overrules.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDb3dPolyline.h"
#include "database/ZrDbArc.h"
#include "database/ZrDbAssoc2dConstraintGroup.h"
#include "database/ZrDbAssocNetwork.h"
#include "database/ZrDbAssocVariable.h"
#include "database/ZrDbBreakData.h"
#include "database/ZrDbCircle.h"
#include "database/ZrDbDimAssoc.h"
#include "database/ZrDbDimension.h"
#include "database/ZrDbEllipse.h"
#include "database/ZrDbFace.h"
#include "database/ZrDbFcf.h"
#include "database/ZrDbHatch.h"
#include "database/ZrDbHelix.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLeader.h"
#include "database/ZrDbMInsertBlock.h"
#include "database/ZrDbMLeader.h"
#include "database/ZrDbMline.h"
#include "database/ZrDbMlineStyle.h"
#include "database/ZrDbPolyFaceMesh.h"
#include "database/ZrDbPolygonMesh.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSequenceEnd.h"
#include "database/ZrDbSortentsTable.h"
#include "database/ZrDbSpatialFilter.h"
#include "database/ZrDbSpline.h"
#include "database/ZrDbTable.h"
#include "database/ZrDbTrace.h"
#include "database/ZrDbViewport.h"
#include "database/ZrDbXline.h"

// The comma fold calls rxInit() of each class from left to right, so the order of the type list is
// the order of registration. An empty list would compile too and do nothing.
template <class... Classes> static bool registerClasses()
{
    (Classes::rxInit(), ...);
    // No result of rxInit() is kept; the plain true is there to give the constant below a value.
    return true;
}

// The value itself is not needed, hence maybe_unused: what counts is that initializing this
// constant runs the calls once, during static initialization. Since they follow the list, a class
// whose rxInit() relies on that of another belongs after it. A new class needs its name here as
// well as its header above; including the header alone adds nothing to this list.
[[maybe_unused]] static const bool registered = registerClasses<
    ZrDbArc, ZrDbCircle, ZrDbPolyline, ZrDbBlockReference, ZrDbMInsertBlock, ZrDbSequenceEnd, ZrDbEllipse,
    ZrDbEndlessLine, ZrDbRay, ZrDbXline, ZrDbFilledArea, ZrDbSolid, ZrDbTrace, ZrDbFace, ZrDbVertex,
    ZrDb2dVertex, ZrDb3dPolylineVertex, ZrDbPolygonMeshVertex, ZrDbPolyFaceMeshVertex, ZrDbFaceRecord,
    ZrDb2dPolyline, ZrDb3dPolyline, ZrDbPolygonMesh, ZrDbPolyFaceMesh, ZrDbViewport, ZrDbPlotSettings,
    ZrDbLayout, ZrDbSortentsTable, ZrDbSpatialFilter, ZrDbSpline, ZrDbHelix, ZrDbDimension,
    ZrDbLinearDimension, ZrDbAlignedDimension, ZrDbRotatedDimension, ZrDb3PointAngularDimension,
    ZrDb2LineAngularDimension, ZrDbRadialDimension, ZrDbDiametricDimension, ZrDbOrdinateDimension,
    ZrDbArcDimension, ZrDbLeader, ZrDbFcf, ZrDbDimAssoc, ZrDbBreakData, ZrDbHatch, ZrDbVisibilityOverrule,
    ZrDbOsnapOverrule, ZrDbGripOverrule, ZrDbMline, ZrDbMlineStyle, ZrDbMLeader, ZrDbMLeaderStyle, ZrDbTable,
    ZrDbTableStyle, ZrDbAssocAction, ZrDbAssocNetwork, ZrDbAssocVariable, ZrDbAssoc2dConstraintGroup,
    ZrDbAssocDependency, ZrDbAssocGeomDependency, ZrDbAssocDimDependencyBodyBase>();
