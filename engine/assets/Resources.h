#pragma once

#include "engine/assets/Bundle.h"

/// What is built into the package: one bundle that stays open. Its names keep their folders, such as
/// "SimpleShadow/SimpleShadow_Mesh", and may leave out the extension. What the program itself brings along, such as
/// its font, answers to its name like the rest.
class Resources
{
public:
    REGISTERED_VALUE(Resources)

    /// The package's file of them.
    static const std::string c_fileName;

    /// From now on these are the built-in resources. None closes them.
    static void Use(Ref<Bundle> bundle);
    /// For a higher layer that brings something along.
    static void AddSource(Object* (*find)(std::string_view name));

    static Object* Load(std::string_view name, const Class& kind = ClassOf<Object>());
    template <class T>
    static T* Load(std::string_view name)
    {
        return static_cast<T*>(Load(name, ClassOf<T>()));
    }
    static Ref<AssetRequest> LoadAsync(std::string_view name, const Class& kind = ClassOf<Object>());
};
