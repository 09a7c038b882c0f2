using Engine.Canvas;
using Engine.Machine;
using Engine.Objects;
using Framework.World;
using Game.Modes;

namespace Game.Screens;

/// <summary>Lets heroes and the boss be seen through the panels that cover them.</summary>
internal sealed unsafe class Uncovering(CombatMapMainSystem level)
{
    /// <summary>How far above the ground and to his sides there is something of a boss to see, in units and in pixels.</summary>
    private const float BossHeight = 6.5f, BossSide = 96;

    /// <summary>The heights at which a hero's body and the bar above him are, in units.</summary>
    private const float HeroMiddle = 1, HeroTop = 2.5f;

    /// <summary>The opacity of panels while somebody who matters is behind them, and the seconds in which it changes.</summary>
    private const float Opacity = 0.3f, Time = 0.3f;

    /// <summary>How far a hero's bar and stars reach to each side of his top, in units of the interface.</summary>
    private static readonly float2 HeroSigns = new(48, 40);

    /// <summary>Lets heroes be seen, as when they come back to life beside the bastion.</summary>
    public void ShowHeroes(RectTransform panel) => Fade(panel, IsHeroBehind(panel, default));

    /// <summary>Lets heroes be seen with their health and stars.</summary>
    public void ShowHeroesWithSigns(RectTransform panel) => Fade(panel, IsHeroBehind(panel, HeroSigns));

    public void ShowBoss(RectTransform panel) => Fade(panel, IsBossBehind(panel));

    private static void Fade(RectTransform panel, bool isCovering)
    {
        var group = panel.GetComponent<CanvasGroup>()!;
        var change = GameTime.Delta / Time;
        group.Alpha = Math.Clamp(group.Alpha + (isCovering ? -change : change), Opacity, 1);
    }

    /// <param name="panel">The panel.</param>
    /// <param name="gap">The distances to its sides within which a hero counts, too.</param>
    private bool IsHeroBehind(RectTransform panel, float2 gap)
    {
        if (!level.Nodes.TryGet(level.MainPlayer, out var player, EntityRequireLevel.NotDispose))
            return false;
        foreach (EntityNode* unit in player->Children)
        {
            if (!CommonFilterUtil.HeroFilter.Have(unit->Classify)
                || !level.Nodes.TryGet(unit->Entity, out _, EntityRequireLevel.MustAlive))
                continue;
            var foot = level.Accessor.GetTranslation(unit)->Value;
            if (Covers(foot + new float3(0, HeroMiddle, 0)) || Covers(foot + new float3(0, HeroTop, 0)))
                return true;
        }
        return false;

        bool Covers(float3 point)
        {
            var away = float2.Abs(ScenePoint.ToLocal(point, panel) - panel.Rect.Center) - gap;
            return away.X < panel.Rect.Width / 2 && away.Y < panel.Rect.Height / 2;
        }
    }

    private bool IsBossBehind(RectTransform panel)
    {
        if (!level.Nodes.TryGet(level.Boss, out var node, EntityRequireLevel.NotDispose))
            return false;
        var head = ScenePoint.ToLocal(level.Accessor.GetTranslation(node)->Value + new float3(0, BossHeight, 0), panel);
        return head.Y > panel.Rect.Min.Y && MathF.Abs(head.X) < panel.Rect.Width / 2 + BossSide;
    }
}
