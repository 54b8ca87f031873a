/*
 * Offers scripts a shared adaptation flag, two reference fields and a check that returns true for
 * each orientation.
 */
#include "client/gui/screen/WebGLSafeAdapter.h"

#include "engine/objects/Register.h"

REGISTER(WebGLSafeAdapter, Component)
{
    c.Static<&WebGLSafeAdapter::isScreenAdapt>("isScreenAdapt");
    c.Field<&WebGLSafeAdapter::referenceResolution>("referenceResolution");
    c.Field<&WebGLSafeAdapter::referenceSafeArea>("referenceSafeArea");
    c.Operation<&WebGLSafeAdapter::IsSafeAdapter>("IsSafeAdapter");
}
