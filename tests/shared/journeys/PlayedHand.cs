using System.Numerics;
using Engine.Maths;
using Framework.Presentation;
using Game.Modes;

namespace Game.Tests;

/// <summary>A hand whose cards are played as by a player, who takes one up and lets it go over a tile.</summary>
public static class PlayedHand
{
    public static CardPlay Play(this Hand hand, int slot, int2 tile)
    {
        if (hand.Check(slot) is not CardPlay.Played and var refusal)
            return refusal;
        var point = CameraManager.Instance!.Camera.WorldToScreen(hand.Ground.IndexCenter(tile)).AsVector2();
        var card = hand.Take(slot, point)!;
        var result = card.Play(point);
        if (result != CardPlay.Played)
            card.PutBack();
        return result;
    }
}
