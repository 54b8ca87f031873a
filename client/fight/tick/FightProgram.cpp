/*
 * Steps a whole fight in a fixed order. In each frame that is not locked, the fight clock moves
 * first, then come frame steps, delayed calls, floating texts, the scripts and the late steps, and
 * last the gate through which entities enter the view. The camera follows in `LateUpdate`, once
 * the scripts' late step is done. When one program replaces another, `TakeOver` moves flags and
 * camera across and marks the old one, so that its end does not clear what the new fight shares
 * with it.
 */
#include "client/fight/tick/FightProgram.h"

#include "client/core/FDeltaFPS.h"
#include "client/fight/tick/MapFtingPro.h"
#include "client/scene/triggers/CameraRotateFarTrigger.h"
#include "engine/io/Files.h"
#include "engine/lua/LuaState.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace VIrad::Fight;
using namespace VIrad::Fight::Util;

REGISTER(FightProgram, Component)
{
    using P = FightProgram;
    c.Field<&P::LockTick>("LockTick");
    c.Field<&P::writeOutBroascat>("writeOutBroascat");
    c.Field<&P::log>("log");
    c.Field<&P::buffLog>("buffLog");
    c.Field<&P::slog>("slog");
    c.Field<&P::closeEffect>("closeEffect");
    c.Field<&P::closeAutoFight>("closeAutoFight");
    c.Field<&P::closeRecommend>("closeRecommend");
    c.Field<&P::roleHurtArea>("roleHurtArea");
    c.Field<&P::bossHurtArea>("bossHurtArea");
    c.Field<&P::showEffectLine>("showEffectLine");
    c.Field<&P::showPathCorner>("showPathCorner");
    c.Field<&P::bundframeCount>("bundframeCount");
    c.Operation<&P::AwakeUpdate>("AwakeUpdate");
    c.Operation<&P::AwakeMMCamera>("AwakeMMCamera");
}

void FightProgram::OnCreate()
{
    // Scripts compute their deadlines from game time, which has gone on since the last fight.
    FtTime::time = std::max<double>(FtTime::time, Clock::gameTime());
}

void FightProgram::AwakeUpdate()
{
    // Called before the scripts are open, this changes nothing and has to be called again.
    if (!LuaState::isOpen())
        return;
    luaUpdate = LuaState::Get<Action<float, float>>("Fight_Update");
    luaFixedUpdate = LuaState::Get<Action<float>>("Fight_FixedUpdate");
    luaLateUpdate = LuaState::Get<Action<>>("Fight_LateUpdate");
}

void FightProgram::AwakeMMCamera(MMOCamera* camera)
{
    // The old camera is released before the new one is claimed, so passing the same camera again
    // still leaves it in the fight's hands. Null only releases.
    if (m_camera)
        m_camera->internalCallUpdate = true; // it moves by itself again
    if (camera)
        camera->internalCallUpdate = false;
    m_camera = camera;
}

void FightProgram::TakeOver(FightProgram& before)
{
    // All but the lock, since a new fight moves.
    const auto flags = {&FightProgram::writeOutBroascat, &FightProgram::log,
                        &FightProgram::buffLog,          &FightProgram::slog,
                        &FightProgram::closeEffect,      &FightProgram::closeAutoFight,
                        &FightProgram::closeRecommend,   &FightProgram::roleHurtArea,
                        &FightProgram::bossHurtArea,     &FightProgram::showEffectLine,
                        &FightProgram::showPathCorner};
    for (bool FightProgram::*flag : flags)
        this->*flag = before.*flag;
    bundframeCount = before.bundframeCount;
    // Taken away from the old program, whose `OnDestroy` would otherwise let the camera move by
    // itself again.
    m_camera = std::exchange(before.m_camera, nullptr);
    // Set before the object is destroyed, since `OnDestroy` reads it.
    before.m_isReplaced = true;
    // Stops its steps at once, so that two programs do not advance the same shared clock.
    before.setEnabled(false);
    ::Destroy(before.sceneObject());
}

// Frame steps

void FightProgram::Update()
{
    if (LockTick)
        return;
    const bool isFast = Clock::timeScale() > 1;
    // For a frame of 0.02 real seconds, the fight moves by 0.01 at scale 0.5 and by 0.02 at scale
    // 2, where the clock's own step is 0.04.
    FtTime::deltaTime = static_cast<float>(isFast ? Clock::unscaledDeltaTime() : Clock::deltaTime());
    FtTime::time.stored() += FtTime::deltaTime;
    FtTime::frameCount = Clock::frameCount();
    const float deltaTime = FtTime::deltaTime;
    const auto time = static_cast<float>(FtTime::time);

    FightFrameUtil.Update(deltaTime, time);
    FightDelayCall::Update(FtTime::time);
    if (s_stepTexts)
        s_stepTexts(deltaTime, time);
    // The clock's own steps, not the fight's: at scale 2 the scripts get 0.04 and 0.02 for that
    // frame.
    luaUpdate.Raise(static_cast<float>(Clock::deltaTime()), static_cast<float>(Clock::unscaledDeltaTime()));
    FightLateFrame.Update(deltaTime, time);
    OpenGate();
}

void FightProgram::OpenGate() const
{
    const FDeltaFPS& rate = *FDeltaFPS::Instance();
    // With a `bundframeCount` of 3 the gate opens in every third frame, or in every sixth at a low
    // frame rate. The cast comes before the doubling, so that large counts do not overflow.
    const std::int64_t period =
        rate.Fps <= static_cast<float>(rate.LowFrame) ? std::int64_t(bundframeCount) * 2 : bundframeCount;
    // A count of 0 or less never opens the gate here, and the check also keeps the remainder from
    // dividing by zero.
    if (period > 0 && Clock::frameCount() % period == 0)
        istriggered = false;
}

void FightProgram::LateUpdate()
{
    // The camera stands still too while the fight is locked, because its own update is switched
    // off.
    if (LockTick)
        return;
    // Before the camera, so that it sees what the scripts have moved in this frame.
    luaLateUpdate.Raise();
    if (m_camera)
        m_camera->UpdateFunc(static_cast<float>(Clock::deltaTime()), static_cast<float>(Clock::gameTime()));
}

void FightProgram::FixedUpdate()
{
    // The lock is not checked here: the steps go on with their full length while the fight time
    // they are given stands still.
    FightFixedUpdateUtil.Update(static_cast<float>(Clock::fixedStep()), static_cast<float>(FtTime::time));
    luaFixedUpdate.Raise(static_cast<float>(Clock::fixedStep()));
}

void FightProgram::OnDestroy()
{
    luaUpdate = nullptr;
    luaFixedUpdate = nullptr;
    luaLateUpdate = nullptr;
    // Gives the camera its own update back. A replaced program has no camera left, so nothing
    // happens then.
    AwakeMMCamera(nullptr);
    if (m_isReplaced)
        return;
    // Shared by all fights, hence cleared only by a program that no other has replaced.
    CameraRotateFarTrigger::GameCamera = nullptr;
    CameraRotateFarTrigger::SetGameCameraRotate = nullptr;
}

// Fight log

REGISTER(FightDebug)
{
    c.Alias("VIrad::Fight::Db::FightDebug");
    c.Operation<&FightDebug::pritnLog>("pritnLog");
    c.Operation<&FightDebug::LogWarning>("LogWarning");
    c.Operation<&FightDebug::ErrorLog>("ErrorLog");
    c.Operation<&FightDebug::ErrorConfig>("ErrorConfig");
}

void FightDebug::pritnLog(const std::string& str)
{
    const FightProgram* program = Mapfting::MapFtingPro::instance()->fightProgram;
    if (!program || !program->writeOutBroascat)
        return;
    // The result is dropped, so a failed write is not reported here.
    std::ignore = Files::AppendLine(Files::roots().persistentData + "/Broascat.txt", str);
}

void FightDebug::LogWarning(const std::string& str)
{
    Log::Warning(str);
}

void FightDebug::ErrorLog(const std::string& str)
{
    Log::Error("【战斗】 " + str);
}

// Logged as an error like `ErrorLog`; only the added words for "configuration error" tell the two
// apart.
void FightDebug::ErrorConfig(const std::string& str)
{
    Log::Error("【战斗】 配置错误" + str);
}
