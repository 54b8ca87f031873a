#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Object.h"
#include "engine/objects/State.h"

/// Library of motion curves by id, from the script bundle.
class SportLibrary : public Asset
{
    REGISTERED(SportLibrary)

public:
    /// Curve over a motion's progress from 0 to 1. Without keys it has no effect.
    class SportCurve : public Counted
    {
        REGISTERED(SportCurve)

    public:
        Curve curveFoward, curveUp, curveRight;
        Curve curve3DPosX, curve3DPosY, curve3DPosZ;
        Curve curveScaleX, curveScaleY, curveScaleZ;
        Curve curveRotateX, curveRotateY, curveRotateZ;
    };

    class SportCurveObject : public Counted
    {
        REGISTERED(SportCurveObject)

    public:
        std::int32_t curveId = 0;
        std::string desc;
        std::int64_t creatDate = 0; ///< in milliseconds since 1970
        Ref<SportCurve> sportCurve;
        bool isBuilding = false; ///< being authored, cannot be removed
    };

    std::vector<Ref<SportCurveObject>> list;

    static inline State<Ref<SportLibrary>> sl; ///< set by the script loader
    static SportLibrary* GetCurvelibrary() { return sl; }

    /// Finds the first entry with that id; null when there is none.
    SportCurveObject* GetCurve(std::int32_t id) const;
    /// Adds a path with the next id.
    SportCurveObject* AddCurve(Curve px, Curve py, Curve pz);

    // For authoring:
    SportCurveObject* AddCurve(bool isBuilding);
    void CopyData(std::int32_t index, bool isBuilding);
    void AddTestCurve(bool isBuilding);
    /// Returns the removed entry, or the one that it kept because it is being authored.
    Ref<SportCurveObject> DelCurve(std::int32_t id);
};
