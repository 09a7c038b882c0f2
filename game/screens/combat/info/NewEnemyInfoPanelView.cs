using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>The encyclopedia's page about a monster.</summary>
public class NewEnemyInfoPanelView : NewEnemyInfoPanelViewBase
{
    /// <summary>The rotation of the model, which shows a little of its side.</summary>
    private static readonly Quaternion ModelRotation = Mathematics.FromEuler(new(0, 25, 0));

    public override object MakeExample(RunnableNode context) => context.FindComponent<MonsterWikiDBModelGen>(true)!.GetData(9)!;

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not MonsterWikiEntityGen monster)
            throw new Exception("None Param To NewEnemyInfoPanelView");
        var model = m_MonsterCard.Transform!.GetComponent<UiFXImage>()!;
        model.Play(monster.ModelAsset.AssetGuid());
        model.SetScaleRate(monster.ModelScale);
        model.Transform.LocalRotation = ModelRotation;
        m_MonsterName.Text = monster.Name;
        m_MonsterDesc.Text = monster.Desc;
        m_MonsterAttackType.Text = "攻击方式：" + monster.GetAttackType();
        m_MonsterAdvantageList.Datacontext =
            new List<string> { monster.Advantage1, monster.Advantage2, monster.Advantage3 }.FindAll(advantage => advantage.Length > 0);
    }

    protected override void OnCloseBtnClick() => Handle!.Close();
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
