/*
 * Registers the list type for content and scripts.
 */
#include "client/gui/base/RectTransformArrays.h"

#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(RectTransformArrays)
{
    c.Constructor<std::int32_t>();
    c.Field<&RectTransformArrays::Array>("Array");
    // The same vector again, as the target of the index operator.
    c.Field<&RectTransformArrays::Array>("[]", Marks::ReadWrite);
    c.Property<&RectTransformArrays::Length>("Length");
}
