using Engine.Motion;
using Engine.Objects;
using Framework.Base;
using Framework.Ui;
using Framework.World;
using Game.Data;

namespace Game.Screens;

/// <summary>The parameter for showing what a tower has learned with its new level.</summary>
public class BuildUpgradeInfo
{
    public BuildDescription Description = new();

    /// <summary>The tower's position in the world.</summary>
    public float3 BuildPos;
}

/// <summary>Shows above a tower which skill it has just learned, and closes by itself.</summary>
public class BuildUpgradeSkillView : BuildUpgradeSkillViewBase, IUpdate
{
    private const string Show = "Show";

    private Animator? _animator;

    public override object MakeExample(RunnableNode context) =>
        new BuildUpgradeInfo { Description = new() { TowerKey = 2001, TaragetLevel = TaragetLevel.Lv2 } };

    protected override void OnInitialized()
    {
        base.OnInitialized();
        _animator = GetProperty<IUiRect>("Icon")!.Transform!.GetComponent<Animator>();
    }

    public override void OnStart()
    {
        base.OnStart();
        if (Parameter is not BuildUpgradeInfo upgrade)
            throw new Exception("空数据");
        var skill = TowerSkills.Describe(Context.Require<CardDataManager>(), upgrade.Description).Find(skill => skill.IsNew);
        m_Icon.Asset = skill?.Icon ?? "";
        m_Desc.Text = skill?.Desc ?? "";
        var place = m_Container.Transform!;
        place.LocalPosition = new(ScenePoint.ToLocal(upgrade.BuildPos, (RectTransform)place.Parent!), 0);
    }

    public void Update()
    {
        if (_animator?.Now is { Name: Show, NormalisedTime: >= 1 })
            Handle!.Close();
    }
}
