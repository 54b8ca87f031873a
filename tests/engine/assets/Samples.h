#pragma once

#include "engine/objects/Curve.h"
#include "engine/objects/Event.h"
#include "engine/objects/SceneObject.h"

// Classes as a game would register them, with one field of each sort.

enum class Season
{
    Spring = 1,
    Summer = 2,
    Winter = 8
};
ENUMERATION(Season)

struct Price
{
    int gold = 3;
    std::string note;
    REGISTERED_VALUE(Price)
};

/// A plain object that others refer to.
class Stage : public Counted
{
    REGISTERED(Stage)

public:
    std::string text;
    Ref<Stage> next;
};

class LongStage : public Stage
{
    REGISTERED(LongStage)

public:
    float seconds = 0;
};

/// A record that stands on its own.
class Catalogue : public Asset
{
    REGISTERED(Catalogue)

public:
    std::string title = "none";
    int count = 0;
    std::vector<Price> prices;
    std::map<std::string, int> stock;
    std::map<int, float> byNumber;
    Season season = Season::Summer;
    std::optional<std::string> remark = "";
    float ratio = 0.1f;
    double exact = 0;
    std::int64_t total = 0;
    std::int8_t tag = -1;
    Vector3 place{0};
    Color color;
    Curve curve;
    Ref<Stage> steps;
    Ref<Catalogue> other;
    Ref<SceneObject> figure;
    int read = 0, written = 0; ///< hooks that ran

    void OnAfterRead() override { ++read; }
    void OnBeforeWrite() override { ++written; }
};

class Signpost : public Component
{
    REGISTERED(Signpost)

public:
    Ref<SceneObject> target;
    Ref<Transform> anchor;
    Ref<Signpost> next;
    Ref<Object> anything;
    Ref<Catalogue> catalogue;
    Ref<Event<int>> onTurn = New<Event<int>>();
    std::vector<Ref<Signpost>> all;
    int mask = 0;
    int turned = 0;

    std::string seen; ///< the next one's label when this one was created

    void Turn(int by) { turned += by; }
    const std::string& label() const { return m_label; }

protected:
    void OnCreate() override { seen = next ? next->label() : ""; }

private:
    std::string m_label = "blank";
};
