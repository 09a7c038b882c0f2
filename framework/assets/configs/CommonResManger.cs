/*
 * Flattens the authored groups of shared assets into one lookup by group and key. The wrapper
 * hands out the references for collection, while the component fills its dictionary in
 * OnAsyncLoad, which must run before a lookup can succeed. Both public lookups go through Find.
 */
using Engine.Content;
using Engine.Objects;
using Framework.Base;

namespace Framework.Assets;

[Authored]
public class CommonResItem
{
    public string key = "";
    public AssetReference? resource;
}

[Authored]
public class CommonResGroup
{
    public string GroupName = "";
    public List<CommonResItem> CommonResList = [];
}

/// <summary>Icons, frames and other assets that many screens share, in groups.</summary>
public class CommonResDBSO : ScriptableAsset
{
    public List<CommonResGroup> CommonResGroupList = [];
}

public class CommonResMangerWrapper : ConfigurableComponentWrapper<CommonResManger>, IAssetCollector
{
    public CommonResDBSO CommonResDbso = null!;

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var group in CommonResDbso.CommonResGroupList)
        {
            foreach (var item in group.CommonResList)
            {
                // Passes over items without a resource and references whose runtime key isn't a
                // string.
                if (item.resource is { RuntimeKey: string })
                    assets.Add(item.resource);
            }
        }
    }
}

/// <summary>Finds a shared asset by its group and key.</summary>
public class CommonResManger : ConfigurableComponent<CommonResMangerWrapper>
{
    private Dictionary<string, AssetReference?> CommonResDict = [];

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        // Starts empty, so that a repeated load doesn't meet its own earlier keys.
        CommonResDict = [];
        foreach (var items in data.CommonResDbso.CommonResGroupList)
        {
            // Add throws on a duplicate, so joined keys must be unique: "a_b" with "c" and "a"
            // with "b_c" both give "a_b_c".
            foreach (var item in items.CommonResList)
                CommonResDict.Add(items.GroupName + "_" + item.key, item.resource);
        }
    }

    /// <summary>The asset's GUID, or the empty text.</summary>
    public string Get(string groupName, string key) => Find(groupName, key).AssetGuid();

    /// <summary>The config asset's number, or 0.</summary>
    public int GetAssetIdentity(string groupName, string key) => Find(groupName, key).GetAssetIdentity();

    /// <summary>
    /// Logs an unknown key and an item without a resource differently, but returns null for both
    /// instead of throwing.
    /// </summary>
    private AssetReference? Find(string groupName, string key)
    {
        var k = groupName + "_" + key;
        if (!CommonResDict.TryGetValue(k, out var reference))
            Log.Error("在通用资源中没有找到" + k);
        else if (reference == null)
            Log.Error("通用资源中" + k + ",没有对应的资源引用");
        return reference;
    }
}
