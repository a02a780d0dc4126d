/*
 * Declares the writers and readers of dependencies, networks, variables and constraint groups as
 * overloads of fields(), chosen by the direction of the first argument and the class of the
 * second; both of a pair have to use the same codes.
 */
#pragma once

#include "database/exchange/fields.h"

class ZrDbAssoc2dConstraintGroup;
class ZrDbAssocDependency;
class ZrDbAssocNetwork;
class ZrDbAssocVariable;

namespace zr
{

void fields(FieldWriter& f, ZrDbAssocDependency& dependency);
void fields(FieldReader& f, ZrDbAssocDependency& dependency);
void fields(FieldWriter& f, ZrDbAssocNetwork& network);
void fields(FieldReader& f, ZrDbAssocNetwork& network);
void fields(FieldWriter& f, ZrDbAssocVariable& variable);
void fields(FieldReader& f, ZrDbAssocVariable& variable);
void fields(FieldWriter& f, ZrDbAssoc2dConstraintGroup& group);
void fields(FieldReader& f, ZrDbAssoc2dConstraintGroup& group);

} // namespace zr
