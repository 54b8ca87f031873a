/*
 * Makes each kind of effect parameter known to the registry as a record of a value and its mark.
 */
#include "engine/rendering/effects/PostParameter.h"

#include "engine/objects/Register.h"

// `PostProcessLayer` finds the mark by the name "isOverridden" and reads it as a bool. Under
// another name, the parameter would no longer be merged.
#define REGISTER_POST_PARAMETER(Type, name)                                                                  \
    REGISTER_FOREIGN(PostParameter<Type>, name)                                                              \
    {                                                                                                        \
        c.Field<&PostParameter<Type>::value>("value");                                                       \
        c.Field<&PostParameter<Type>::isOverridden>("isOverridden");                                         \
    }

REGISTER_POST_PARAMETER(bool, "PostFlag")
REGISTER_POST_PARAMETER(int, "PostInt")
REGISTER_POST_PARAMETER(float, "PostFloat")
REGISTER_POST_PARAMETER(Vector2, "PostVector2")
REGISTER_POST_PARAMETER(Color, "PostColor")
REGISTER_POST_PARAMETER(Ref<Texture>, "PostTexture")
