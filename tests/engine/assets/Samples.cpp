#include "tests/engine/assets/Samples.h"

#include "engine/assets/AssetKinds.h"
#include "engine/objects/Register.h"

REGISTER_ENUM(Season)
{
    c.Value("Spring", Season::Spring);
    c.Value("Summer", Season::Summer);
    c.Value("Winter", Season::Winter);
}

REGISTER(Price)
{
    c.Field<&Price::gold>("gold");
    c.Field<&Price::note>("note");
}

REGISTER(Stage, Counted)
{
    c.Field<&Stage::text>("text");
    c.Field<&Stage::next>("next");
}

REGISTER(LongStage, Stage)
{
    c.Field<&LongStage::seconds>("seconds");
}

REGISTER(Catalogue, Asset)
{
    c.Field<&Catalogue::title>("title");
    c.Field<&Catalogue::count>("count");
    c.Field<&Catalogue::prices>("prices");
    c.Field<&Catalogue::stock>("stock");
    c.Field<&Catalogue::byNumber>("byNumber");
    c.Field<&Catalogue::season>("season");
    c.Field<&Catalogue::remark>("remark");
    c.Field<&Catalogue::ratio>("ratio");
    c.Field<&Catalogue::exact>("exact");
    c.Field<&Catalogue::total>("total");
    c.Field<&Catalogue::tag>("tag");
    c.Field<&Catalogue::place>("place");
    c.Field<&Catalogue::color>("color");
    c.Field<&Catalogue::curve>("curve");
    c.Field<&Catalogue::steps>("steps");
    c.Field<&Catalogue::other>("other");
    c.Field<&Catalogue::figure>("figure");
    c.Field<&Catalogue::read>("read", Marks::Read);
}

REGISTER(Signpost, Component)
{
    c.Field<&Signpost::target>("target");
    c.Field<&Signpost::anchor>("anchor");
    c.Field<&Signpost::next>("next");
    c.Field<&Signpost::anything>("anything");
    c.Field<&Signpost::catalogue>("catalogue");
    c.Field<&Signpost::onTurn>("onTurn");
    c.Field<&Signpost::all>("all");
    c.Field<&Signpost::mask>("mask");
    c.Field<&Signpost::m_label>("m_label", Marks::Content);
    c.Unused({"old_mask"});
    c.Operation<&Signpost::Turn>("Turn");
}

static const bool s_kind = AssetKinds::Add<Catalogue>(".catalogue");
