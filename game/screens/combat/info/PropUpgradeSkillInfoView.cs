using Engine.Canvas;
using Engine.Input;
using Engine.Machine;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;
using Framework.Ui;
using Game.Data;

namespace Game.Screens;

/// <summary>
/// Describes a skill of the card that the player holds, and in the breach what the card has won there. If the card raises a unit that
/// stands already, the player reads that where he looks.
/// </summary>
public class PropUpgradeSkillInfoView : PropUpgradeSkillInfoViewBase, ILateUpdate
{
    /// <summary>How far above the finger, or beside it, words are neither under the hand nor over the unit to which it points.</summary>
    private const float FingerGap = 168;

    private const float Margin = 32, TipGap = 8;

    /// <summary>How near the player points to the tip's place when the tip leaves it. The console is farther away.</summary>
    private const float TipReach = 72;

    /// <summary>The height of the level's name at the upper edge of the screen.</summary>
    private const float Header = 112;

    /// <summary>How fast the tip makes room, in heights of the screen per second.</summary>
    private const float TipPace = 3;

    /// <summary>The height above a platform up to which its card's model reaches, in units of the console's frame.</summary>
    private const float ModelHeight = 94;

    /// <summary>The tip's place above the console.</summary>
    private float _low;

    /// <summary>Whether the tip stands below the level's name instead.</summary>
    private bool _isHigh;

    public override object MakeExample(RunnableNode context) => context.Require<CardSkillDBModelGen>().GetData(20012)!;

    /// <summary>The point of the screen where the player's finger is on the map; null if it isn't there.</summary>
    public float2? Finger { get; set; }

    public override void OnStart()
    {
        base.OnStart();
        RiseAboveConsole();
        if (Parameter is not CardSkillEntityGen skill)
            return;
        m_Icon.Asset = skill.IconAssets.AssetGuid();
        m_Name.Text = skill.Name;
        var card = CardPartIds.CardOf(skill.Id);
        m_Desc.Text = Context.Require<CardDataManager>().GetSkillNumberDesc(card, skill.Id, false);
        var buffs = IsInBreach ? Context.Require<RogueDataManager>().NameBuffs(card) : "";
        m_Buffs.Text = string.Format(m_Buffs.Format, buffs);
        m_Buffs.Active = buffs.Length > 0;
        m_Raise.Active = skill.UnlockStar > 1;
        m_Raised.Text = string.Format(
            m_Raised.Format, Context.Require<CardBaseInfoDBModelGen>().GetData(card)!.Name, new string('★', skill.UnlockStar));
    }

    public void LateUpdate()
    {
        // While a card waits for a tap, only the mouse says where the player looks.
        MakeRoom(Finger ?? Pointer.Position);
        var words = m_Raise.Transform!;
        var tip = m_Tip.Transform!.LocalPosition;
        words.LocalPosition = new(Finger is { } finger ? FindPlace(finger) : new(tip.X + words.Rect.Width / 2, FindEdge(tip.Y)), 0);
    }

    /// <summary>The whole screen, in which the tip and the words have their places.</summary>
    private RectTransform Frame => (RectTransform)m_Tip.Transform!.Parent!;

    /// <summary>The height to which the tip moves.</summary>
    private float Goal => _isHigh ? Frame.Rect.Max.Y - Header - m_Tip.Rect.Height : _low;

    private bool IsInBreach => Context.FindComponent<LevelDataManger>(true) is { CurrentLevel.IsRogue: true };

    /// <summary>The place of the words above the finger, or beside it at the upper edge of the screen, but never on the tip.</summary>
    private float2 FindPlace(float2 finger)
    {
        var (words, tip) = (m_Raise.Transform!.Rect, m_Tip.Transform!);
        var screen = Frame.Rect;
        var place = ScreenSpace.ToLocal(Frame, finger) + new float2(0, FingerGap);
        var highest = screen.Max.Y - Margin - words.Height;
        if (place.Y > highest)
            place = new(place.X - MathF.CopySign(FingerGap + words.Width / 2, place.X - screen.Center.X), highest);
        var side = Margin + words.Width / 2;
        place.X = Math.Clamp(place.X, screen.Min.X + side, screen.Max.X - side);
        if (MathF.Abs(place.X - tip.LocalPosition.X - tip.Rect.Width / 2) < (words.Width + tip.Rect.Width) / 2)
            place.Y = _isHigh ? MathF.Min(place.Y, FindEdge(Goal)) : MathF.Max(place.Y, FindEdge(Goal));
        return place;
    }

    /// <summary>Where the words stand below the tip if it makes room, and above it otherwise, when it is at this height.</summary>
    private float FindEdge(float height) =>
        height + (_isHigh ? -TipGap - m_Raise.Transform!.Rect.Height : m_Tip.Transform!.Rect.Height + TipGap);

    /// <summary>
    /// Takes the tip up to the level's name while the player points at what it covers above the console, and back when he points higher.
    /// In between it stays where it is.
    /// </summary>
    private void MakeRoom(float2 pointer)
    {
        var tip = m_Tip.Transform!;
        var (place, size) = (tip.LocalPosition, tip.Rect.Size);
        var point = ScreenSpace.ToLocal(Frame, pointer);
        if (point.X > place.X - TipReach && point.X < place.X + size.X + TipReach && point.Y > _low - TipReach)
            _isHigh = point.Y < _low + size.Y + (_isHigh ? 2 : 1) * TipReach;
        var step = TipPace * Frame.Rect.Height * GameTime.Delta;
        tip.LocalPosition = place with { Y = place.Y + Math.Clamp(Goal - place.Y, -step, step) };
    }

    /// <summary>Moves the tip above the console, whose height on the screen depends on the window's shape.</summary>
    private void RiseAboveConsole()
    {
        var tip = m_Tip.Transform!;
        if (UniqueObjectQuery.Instance.GetComponent<RectTransform>("console/slot1", out var slot))
        {
            var top = tip.Parent!.ToLocal(slot.ToWorld(new(0, slot.Rect.Max.Y + ModelHeight, 0)));
            tip.LocalPosition = tip.LocalPosition with { Y = top.Y };
        }
        _low = tip.LocalPosition.Y;
        _isHigh = false;
    }
}
