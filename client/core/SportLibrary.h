#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Object.h"
#include "engine/objects/State.h"

/// The motion curves that everything shares, by number. It travels in the script bundle.
class SportLibrary : public Asset
{
    REGISTERED(SportLibrary)

public:
    /// Over a motion's progress from 0 to 1. An empty curve is none.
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
        std::int64_t creatDate = 0; ///< Unix time in milliseconds
        Ref<SportCurve> sportCurve;
        bool isBuilding = false; ///< still being authored, and not to be removed
    };

    std::vector<Ref<SportCurveObject>> list;

    static inline State<Ref<SportLibrary>> sl; ///< set by the script loader
    static SportLibrary* GetCurvelibrary() { return sl; }

    /// The first with that number, or none.
    SportCurveObject* GetCurve(std::int32_t id) const;
    /// A new path; it gets the next number.
    SportCurveObject* AddCurve(Curve px, Curve py, Curve pz);

    // For authoring.
    SportCurveObject* AddCurve(bool isBuilding);
    void CopyData(std::int32_t index, bool isBuilding);
    void AddTestCurve(bool isBuilding);
    /// Gives what it removed, or what it left because it is being authored.
    Ref<SportCurveObject> DelCurve(std::int32_t id);
};
