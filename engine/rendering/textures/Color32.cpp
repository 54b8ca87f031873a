/*
 * Registers Color32 with its channels and converts colours of floats to bytes.
 */
#include "engine/rendering/textures/Color32.h"

#include "engine/objects/Register.h"

REGISTER(Color32)
{
    c.Constructor<std::uint8_t, std::uint8_t, std::uint8_t, std::uint8_t>({std::int64_t(255)});
    c.Field<&Color32::r>("r");
    c.Field<&Color32::g>("g");
    c.Field<&Color32::b>("b");
    c.Field<&Color32::a>("a");
    c.Operation<&Color32::ToColor>("ToColor");
}

Color32 ToColor32(Color color)
{
    // Takes 0.5 to 127.5 and on to 128. The limit of 1 comes before the cast, as a value above 255
    // would not fit into the byte.
    auto byte = [](float part)
    {
        // Also turns what is not a number into 0.
        return static_cast<std::uint8_t>(std::nearbyint((part > 0 ? std::min(part, 1.0f) : 0.0f) * 255));
    };
    return {byte(color.r), byte(color.g), byte(color.b), byte(color.a)};
}
