// Makes the classes of this layer known as soon as it is loaded: parents first.
#include "database/annotation_scales.h"
#include "database/dynamic_blocks.h"
#include "database/partial_opening.h"
#include "database/scene_objects.h"
#include "database/symbol_records.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockTableRecord.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbEventImp.h"
#include "database/ZrDbField.h"
#include "database/ZrDbGeoData.h"
#include "database/ZrDbGripMenuContext.h"
#include "database/ZrDbGroup.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpLock.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbLine.h"
#include "database/ZrDbLinetypeTableRecord.h"
#include "database/ZrDbLongTransaction.h"
#include "database/ZrDbMaterial.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbObjectReactor.h"
#include "database/ZrDbPoint.h"
#include "database/ZrDbProxyObject.h"
#include "database/ZrDbShape.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrDbTransactionManager.h"
#include "database/ZrDbUCSTableRecord.h"
#include "database/ZrDbViewportTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "database/ZrDbXrecord.h"

template <class... Classes> static bool registerClasses()
{
    (Classes::rxInit(), ...);
    return true;
}

[[maybe_unused]] static const bool registered =
    registerClasses<ZrRxEventReactor, ZrRxEvent, ZrDbEventImp, ZrDbLockReactor, ZrTransactionReactor,
                    ZrDbTransactionManager, ZrDbHostApplicationServices, ZrDbDatabase, ZrDbObjectReactor,
                    ZrDbEntityReactor, ZrDbDatabaseReactor, ZrDbObject, ZrDbSymbolTable,
                    ZrDbSymbolTableRecord, ZrDbAbstractViewTableRecord, ZrDbDictionary,
                    ZrDbDictionaryWithDefault, ZrDbPlaceHolder, ZrDbGripMenuContext, ZrDbGroup,
                    ZrDbLayerIndex, ZrDbSpatialIndex, ZrDbLongTransaction, ZrDbXrecord, ZrDbSun,
                    ZrDbBackground, ZrDbSolidBackground, ZrDbGroundPlaneBackground, ZrDbGradientBackground,
                    ZrDbImageBackground, ZrDbSkyBackground, ZrDbScale, ZrDbObjectContext, ZrDbAnnotationScale,
                    ZrDbField, ZrDbGeoData, ZrDbEvalGraph, ZrDbVisualStyle, ZrDbMaterial>() &&
#define ZR_SYMBOL_TABLE(Table, Record, symbol) registerClasses<Table, Record>()&&
#include "database/symbol_tables.inc"
#undef ZR_SYMBOL_TABLE
    registerClasses<ZrDbEntity, ZrDbCurve, ZrDbLine, ZrDbPoint, ZrDbText, ZrDbMText, ZrDbTaggedText,
                    ZrDbAttributeDefinition, ZrDbAttribute, ZrDbShape, ZrDbProxyObject, ZrDbProxyEntity>();
