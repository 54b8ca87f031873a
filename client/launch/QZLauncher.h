#pragma once

#include "client/core/GameSdkData.h"
#include "engine/objects/Component.h"

/// Starts the game for the QZ platforms, which give the player's login on the command line as "name:value".
class QZLauncher : public Component
{
    REGISTERED(QZLauncher)

protected:
    void Start() override;

    virtual void LogCommandLine(const std::string& line) = 0;
    virtual std::string Channel() = 0;
    virtual GameSdkData::PfGameState platform() const = 0;
};

/// The portal.
class QZFlashLauncher : public QZLauncher
{
    REGISTERED(QZFlashLauncher)

protected:
    void LogCommandLine(const std::string& line) override;
    std::string Channel() override { return "141"; }
    GameSdkData::PfGameState platform() const override { return GameSdkData::PfGameState::QZFlash; }
};

/// The client program.
class QZPCLauncher : public QZLauncher
{
    REGISTERED(QZPCLauncher)

protected:
    void LogCommandLine(const std::string& line) override;
    std::string Channel() override;
    GameSdkData::PfGameState platform() const override { return GameSdkData::PfGameState::QZPC; }
};
