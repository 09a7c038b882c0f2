using Engine.Motion;
using Framework.Assets;
using Game.Data;
using Orvek.UIControls;

namespace Game.Screens;

/// <summary>A bond of the towers that stand; it is lit when all of them do. All bonds move together when the player touches them.</summary>
public class CombatSmallFettersItemBusiness : CombatSmallFettersItemBusinessBase<FettersInfo>
{
    public static new readonly string Reset = "CombatSmallFettersItemBusiness_Reset";
    public static readonly string Set = "CombatSmallFettersItemBusiness_Set";

    private Animator? _animator;

    protected override void OnStart()
    {
        base.OnStart();
        _animator = m_Animator.Transform!.GetComponent<Animator>();
        UIEventSystemExtend.AddListener<int>(Reset, ResetAllTrigger);
        UIEventSystemExtend.AddListener<int>(Set, SetAnimator);
    }

    protected override void OnEnd()
    {
        UIEventSystemExtend.RemoveListener<int>(Reset, ResetAllTrigger);
        UIEventSystemExtend.RemoveListener<int>(Set, SetAnimator);
        base.OnEnd();
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        m_Unlit.Active = !data!.IsActive;
        m_Icon.Asset = (data.IsActive ? data.Info.SmallIconLight : data.Info.SmallIconDark).AssetGuid();
    }

    private void ResetAllTrigger(int trigger) => _animator?.ResetTrigger(trigger);

    private void SetAnimator(int trigger) => _animator?.SetTrigger(trigger);
}
