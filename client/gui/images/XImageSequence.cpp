/*
 * Passes the settings of a sprite sheet to a shader, through a material looked up by group name.
 * InitMaterial fetches the material and puts it on the image, and UpdateMaterial writes the values
 * into it. Because the material is shared, enabling one image also writes its settings and a new
 * time for the whole group.
 */
#include "client/gui/images/XImageSequence.h"

#include "client/gui/base/GroupMaterial.h"
#include "engine/objects/Clock.h"
#include "engine/objects/Log.h"
#include "engine/objects/Register.h"

using namespace XGUI;

REGISTER(XImageSequence, XImage)
{
    c.Field<&XImageSequence::groupName>("m_GroupName", "groupName");
    c.Field<&XImageSequence::saturation>("m_Saturation", "saturation");
    c.Field<&XImageSequence::m_XCount>("m_XCount", Marks::Content);
    c.Field<&XImageSequence::m_YCount>("m_YCount", Marks::Content);
    c.Field<&XImageSequence::m_Speed>("m_Speed", Marks::Content);
    c.Field<&XImageSequence::m_Luminance>("m_Luminance", Marks::Content);
    c.Operation<&XImageSequence::InitMaterial>("InitMaterial");
    c.Operation<&XImageSequence::SetSeqData>("SetSeqData");
}

void XImageSequence::OnEnable()
{
    XImage::OnEnable();
    // Does nothing until InitMaterial has found a material. Later enables write the settings
    // again.
    UpdateMaterial();
}

void XImageSequence::Start()
{
    XImage::Start();
    InitMaterial();
}

void XImageSequence::InitMaterial()
{
    // With an empty name the image keeps the material it already has, if any, which is still
    // updated below.
    if (groupName.empty())
        Log::Error("XImageSequence::CheckMaterial m_GroupName IsNullOrEmpty");
    else if (Material* shared = GroupMaterial(s_Materials, groupName, "X_Shader/G_GUI/FrameAnimation");
             shared != m_SeqMaterial)
    {
        m_SeqMaterial = shared;
        setMaterial(m_SeqMaterial);
    }
    UpdateMaterial();
}

void XImageSequence::SetSeqData(int xcount, int ycount, int speed, float luminance)
{
    // The values are kept even when there is no material yet, and InitMaterial writes them later.
    m_XCount = xcount;
    m_YCount = ycount;
    m_Speed = speed;
    m_Luminance = luminance;
    UpdateMaterial();
}

void XImageSequence::UpdateMaterial()
{
    if (!m_SeqMaterial)
        return;
    m_SeqMaterial->SetFloat("_XCount", static_cast<float>(m_XCount));
    m_SeqMaterial->SetFloat("_YCount", static_cast<float>(m_YCount));
    m_SeqMaterial->SetFloat("_Speed", static_cast<float>(m_Speed));
    m_SeqMaterial->SetFloat("_Luminance", m_Luminance);
    // Taken anew at each write, so SetSeqData moves this time even when its arguments are
    // unchanged.
    m_SeqMaterial->SetFloat("_STime", static_cast<float>(Clock::realTime()));
    m_SeqMaterial->SetFloat("_Saturation", saturation);
}
