using Engine.Content;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Framework.Actions;

/// <summary>Collects the assets that records refer to, so that they can be loaded.</summary>
public static class AssetCollectorHelper
{
    /// <summary>The stack for all walks. A walk that starts within another one also takes what that one had left.</summary>
    private static readonly Stack<object> stack = new(32);

    public static void CollectActionAssets(IAction action, List<AssetReference> assets) =>
        Walk<IAssetCollector>(action, collector => collector.CollectAssets(assets));

    public static void CollectActionNestedAssets(IAction action, List<ScriptableAsset> assets) =>
        Walk<INestedAssetCollector>(action, collector => collector.CollectNestedAsset(assets));

    public static void Collect(List<AssetReference> assets, AssetReference?[]? references)
    {
        foreach (var reference in references ?? [])
        {
            if (reference?.RuntimeKey is string { Length: > 0 })
                assets.Add(reference);
        }
    }

    /// <summary>Collects templates as the appearances that are made from them.</summary>
    public static void CollectAppearance(List<AssetReference> assets, AssetReference<GameObject>?[]? references)
    {
        foreach (var reference in references ?? [])
        {
            if (reference?.RuntimeKey is string { Length: > 0 })
                assets.Add(new AppearanceAssetReference(reference.AssetGuid()));
        }
    }

    public static void Collect(List<ScriptableAsset> assets, ScriptableAsset?[]? items) => CollectNested(assets, items ?? []);

    public static void CollectNested<T>(List<ScriptableAsset> assets, IList<T?> items) where T : ScriptableAsset
    {
        foreach (var item in items)
        {
            if (item != null)
                assets.Add(item);
        }
    }

    public static bool ContainsAsset<T>(List<T> references, AssetReference reference) where T : AssetReference =>
        references.Exists(other => other.AssetGuid() == reference.AssetGuid());

    /// <summary>Keeps only the first reference to each asset. An empty reference remains only in the first place.</summary>
    public static void RemoveDuplicated<T>(List<T> references) where T : AssetReference
    {
        for (var i = 0; i < references.Count; i++)
        {
            var guid = references[i].AssetGuid();
            for (var j = references.Count - 1; j > i; j--)
            {
                var other = references[j].AssetGuid();
                if (other.Length == 0 || other == guid)
                    references.RemoveAt(j);
            }
        }
    }

    private static void Walk<TCollector>(IAction action, Action<TCollector> collect) where TCollector : class
    {
        stack.Push(action);
        try
        {
            while (stack.TryPop(out var item))
            {
                if (item is IActionContainer container)
                {
                    foreach (var child in container.Actions ?? [])
                        stack.Push(child);
                }
                else if (item is TCollector collector)
                    collect(collector);
            }
        }
        // After an exception, the rest must not be left for the next walk.
        finally { stack.Clear(); }
    }
}
