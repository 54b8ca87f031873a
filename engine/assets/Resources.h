#pragma once

#include "engine/assets/Bundle.h"

/// Built-in resources: one bundle of the package that stays open. Its names keep their folders, such as
/// "SimpleShadow/SimpleShadow_Mesh", and may leave out the extension. Resources of the program itself, such
/// as its font, are found by name too.
class Resources
{
public:
    REGISTERED_VALUE(Resources)

    /// Name of the bundle in the package.
    static const std::string c_fileName;

    /// Sets the bundle of built-in resources. Null closes it.
    static void Use(Ref<Bundle> bundle);
    /// Adds resources of a higher layer.
    static void AddSource(Object* (*find)(std::string_view name));

    static Object* Load(std::string_view name, const Class& kind = ClassOf<Object>());
    template <class T>
    static T* Load(std::string_view name)
    {
        return static_cast<T*>(Load(name, ClassOf<T>()));
    }
    static Ref<AssetRequest> LoadAsync(std::string_view name, const Class& kind = ClassOf<Object>());
};
