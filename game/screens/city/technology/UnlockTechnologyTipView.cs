/*
 * Fills an announcement with the icon, name and description of the technology whose id is the
 * parameter; the tree screen opens it when a study has ended.
 */
using Framework.Assets;
using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>Announces a technology that has been studied.</summary>
public class UnlockTechnologyTipView : UnlockTechnologyTipViewBase
{
    public override object MakeExample(RunnableNode context) => 1001;

    public override void OnStart()
    {
        base.OnStart();
        var technologies = Context.Require<TechnologyDataManager>();
        // A parameter that isn't an int and an id without a row both end here, so the lines below
        // have a row to read.
        if (Parameter is not int id || technologies.GetTechnologyTreeEntityGen(id) is not { } technology)
            throw new Exception($"There is no technology to show: {Parameter}");
        m_Icon.Asset = technology.Icon.AssetGuid();
        m_Name.Text = technology.Name;
        m_Desc.Text = technology.Desc;
    }

    protected override void OnClose1Click() => Handle!.Close();

    protected override void OnClose2Click() => Handle!.Close();
}
