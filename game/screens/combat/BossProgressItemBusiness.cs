using Engine.Objects;
using Framework.Base;

namespace Game.Screens;

/// <summary>The marker of a boss on the bar of the level's time. Its record is the part of that time after which the boss comes.</summary>
public class BossProgressItemBusiness : BossProgressItemBusinessBase<float>, IUpdate
{
    public void Update()
    {
        if (GetExtra<MainCombatUIView>() is not { } screen || screen.TimeLeft > 1 - data == m_Coming.Active)
            return;
        m_Coming.Active = !m_Coming.Active;
        m_Past.Active = !m_Coming.Active;
    }

    protected override void OnRefresh()
    {
        base.OnRefresh();
        var icon = m_Icon.Transform!;
        icon.LocalPosition = new((1 - data - 0.5f) * ((RectTransform)icon.Parent!).Rect.Width, 0, 0);
    }
}
