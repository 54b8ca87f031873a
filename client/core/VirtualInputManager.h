#pragma once

#include "engine/objects/Math.h"
#include "engine/objects/State.h"

class VirtualInput;

/// Named axes and buttons, written by the widgets on the screen and read by the movement, which never
/// handles touches itself.
class VirtualInputManager
{
public:
    class VirtualAxis : public Counted
    {
    public:
        explicit VirtualAxis(std::string name, bool matchToInputSettings = true)
            : name(std::move(name))
            , matchWithInputManager(matchToInputSettings)
        {
        }

        const std::string name;
        const bool matchWithInputManager; ///< stored, but not used
        bool isChange = true;             ///< false while a held button keeps the value

        void Update(float value);
        float GetValue() const { return m_Value; }
        float GetValueRaw() const { return m_Value; }
        void Remove() { UnRegisterVirtualAxis(name); }

    private:
        float m_Value = 0;
    };

    /// While it is held, its axis keeps its value.
    class VirtualButton : public Counted
    {
    public:
        VirtualButton(std::string name, std::string axisName, float value, bool matchToInputSettings = true)
            : name(std::move(name))
            , axisName(std::move(axisName))
            , value(value)
            , matchWithInputManager(matchToInputSettings)
        {
        }

        const std::string name;
        const std::string axisName;
        const float value;
        const bool matchWithInputManager; ///< stored, but not used

        void Pressed();
        void Released();
        bool GetButton() const { return m_Pressed; }
        // True in the frame after the change.
        bool GetButtonDown() const;
        bool GetButtonUp() const;
        void Remove() { UnRegisterVirtualButton(name); }

    private:
        std::int64_t m_LastPressedFrame = -5;
        std::int64_t m_ReleasedFrame = -5;
        bool m_Pressed = false;
    };

    static bool AxisExists(const std::string& name) { return VirtualAxisReference(name); }
    static bool ButtonExists(const std::string& name) { return VirtualButtonReference(name); }
    /// The first axis of a name stays.
    static void RegisterVirtualAxis(Ref<VirtualAxis> axis);
    static void RegisterVirtualButton(Ref<VirtualButton> button);
    static void UnRegisterVirtualAxis(const std::string& name);
    static void UnRegisterVirtualButton(const std::string& name);
    // Null for unknown names.
    static VirtualAxis* VirtualAxisReference(const std::string& name);
    static VirtualButton* VirtualButtonReference(const std::string& name);

    static float GetAxisHorizontal() { return GetAxis("Horizontal"); }
    static float GetAxisVertical() { return GetAxis("Vertical"); }
    static float GetAxisVectorZ() { return GetAxis("VectorZ"); }
    /// Registers unknown axes, with a value of 0.
    static float GetAxis(const std::string& name, bool raw = false);
    static float GetAxisRaw(const std::string& name) { return GetAxis(name, true); }
    static bool GetButton(const std::string& name);
    static bool GetButtonDown(const std::string& name);
    static bool GetButtonUp(const std::string& name);
    static void SetButtonDown(const std::string& name);
    static void SetButtonUp(const std::string& name);

    // Register the axis if necessary.
    static void SetAxisPositive(const std::string& name);
    static void SetAxisNegative(const std::string& name);
    static void SetAxisZero(const std::string& name);
    static void SetAxis(const std::string& name, float value);
    static void SetAxisChange(const std::string& name, bool isChange);

    static Vector3 mousePosition();
    static void SetVirtualMousePositionX(float x);
    static void SetVirtualMousePositionY(float y);
    static void SetVirtualMousePositionZ(float z);

private:
    static VirtualInput& activeInput();

    static State<std::unique_ptr<VirtualInput>> s_activeInput; ///< created at the first use
};
