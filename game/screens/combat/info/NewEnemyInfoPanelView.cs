/*
 * Shows a monster's model, name, description, attack type and strengths, and stops a fight in
 * progress meanwhile. OnStart looks for the combat page and stops its world; both click handlers
 * merely close this page, and OnEnd resumes that world. Stop and Resume receive this same view as
 * their argument and must stay paired.
 */
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;

namespace Game.Screens;

/// <summary>The encyclopedia's page about a monster. A fight waits until it is read.</summary>
public class NewEnemyInfoPanelView : NewEnemyInfoPanelViewBase
{
    /// <summary>The rotation of the model, which shows a little of its side.</summary>
    private static readonly Quaternion ModelRotation = Mathematics.FromEuler(new(0, 25, 0));

    /// <summary>
    /// The world that OnStart stopped; null if there was no combat page or it had no system yet.
    /// </summary>
    private CombatWorld? _fight;

    public override object MakeExample(RunnableNode context) => context.Require<MonsterWikiDBModelGen>().GetData(1)!;

    public override void OnStart()
    {
        base.OnStart();
        // Checked before the world is stopped, so a wrong parameter leaves the fight running.
        if (Parameter is not MonsterWikiEntityGen monster)
            throw new Exception("None Param To NewEnemyInfoPanelView");
        _fight = UIHelper.GetWindow(Context, global: false)!.HasName(UIDefines.MainCombatUI.Name, out var page)
            ? (page.VM as MainCombatUIView)?.m_System?.World : null;
        _fight?.Stop(this);
        var model = m_MonsterCard.Transform!.GetComponent<UiFXImage>()!;
        model.Play(monster.ModelAsset.AssetGuid());
        model.SetScaleRate(monster.ModelScale);
        model.Transform.LocalRotation = ModelRotation;
        m_MonsterName.Text = monster.Name;
        m_MonsterDesc.Text = monster.Desc;
        m_MonsterAttackType.Text = string.Format(m_MonsterAttackType.Format, monster.GetAttackType());
        m_MonsterAdvantageList.Datacontext = monster.Advantages;
    }

    public override void OnEnd()
    {
        _fight?.Resume(this);
        // Forgotten once resumed, so that another OnEnd wouldn't resume it a second time.
        _fight = null;
        base.OnEnd();
    }

    protected override void OnCloseBtnClick() => Handle!.Close();

    /// <summary>Called after a tap beside the box.</summary>
    protected override void OnBgClick() => Handle!.Close();
}

/// <summary>One of the monster's strengths.</summary>
public class MonsterAdvantageItemBusiness : MonsterAdvantageItemBusinessBase<string>
{
    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_AddvantageDesc.Text = data!;
    }
}
