using Engine.Content;
using Game.Data;

namespace Game.Start;

public static class GameContent
{
    /// <summary>Lets content use this game's kinds of files. Called once, before any of them is read.</summary>
    public static void AddKinds() => AssetKind.Add(new TableKind());
}
