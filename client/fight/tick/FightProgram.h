#pragma once

#include "client/fight/tick/FightCallUtil.h"
#include "client/scene/camera/MMOCamera.h"

namespace VIrad::Fight
{

/// Drives all that moves in a fight: its clock, the entities and effects, timed calls, floating texts, the scripts and
/// the world's camera. Its clock follows a time scale below 1, but no faster one: that speeds up the scripts alone.
class FightProgram : public Component
{
    REGISTERED(FightProgram)

public:
    bool LockTick = false;           ///< everything stands still, but for the scripts' fixed step
    bool writeOutBroascat = false;   ///< `FightDebug::pritnLog` writes
    bool showEffectLine = false;     ///< draws the paths of flying effects
    std::int32_t bundframeCount = 1; ///< frames per entity that may enter the view
    // Used by scripts only.
    bool log = false, buffLog = false, slog = false, closeEffect = false, closeAutoFight = false,
         closeRecommend = false, roleHurtArea = false, bossHurtArea = false, showPathCorner = false;

    /// Takes the scripts' steps: "Fight_Update", "Fight_FixedUpdate" and "Fight_LateUpdate", as far as there are any.
    void AwakeUpdate();
    /// Lets the fight step the camera.
    void AwakeMMCamera(MMOCamera* camera);
    /// Goes on with what another one did, which ends.
    void TakeOver(FightProgram& before);

    static inline State<bool> istriggered; ///< an entity has entered the view; others wait
    /// Steps the floating texts, which fill it in.
    static inline void (*s_stepTexts)(float deltaTime, float time) = nullptr;

protected:
    void OnCreate() override;
    void Update() override;
    void LateUpdate() override;
    void FixedUpdate() override;
    void OnDestroy() override;

private:
    void OpenGate() const;

    Action<float /*deltaTime*/, float /*unscaledDeltaTime*/> luaUpdate;
    Action<float /*deltaTime*/> luaFixedUpdate;
    Action<> luaLateUpdate;
    Ref<MMOCamera> m_camera;
    bool m_isReplaced = false;
};

/// The scripts' log of a fight.
struct FightDebug
{
    REGISTERED_VALUE(FightDebug)

    /// Adds a line to the fight's own file, if the fight writes one.
    static void pritnLog(const std::string& str);
    static void LogWarning(const std::string& str);
    static void ErrorLog(const std::string& str);
    static void ErrorConfig(const std::string& str);
};

} // namespace VIrad::Fight
