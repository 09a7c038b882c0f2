using Framework.Assets;
using Framework.Base;

namespace Framework.World;

public enum EntityFilterType { Include, Exclude }

public enum EntityFilterLogicNext { Or, And }

/// <summary>One test of an authored filter. Only the field that belongs to its match type counts.</summary>
public class EntityFilterInfo : IdentityData
{
    public EntityMatchType MatchType = EntityMatchType.Classify;
    public EntityFilterType Include;

    /// <summary>Whether the next test must pass as well, or is an alternative.</summary>
    public EntityFilterLogicNext LogicNext;

    public EntityDataAssetReference? Asset;
    public int TypeId;
    public EntityRelationshipFilter Relationship;
    public EntityLiveStateMask LifeCycle;
    public EntityClassifyFilterList Filters = [];

    public EntityFilterEntry Entry => new(MatchType, Value, Include == EntityFilterType.Exclude, LogicNext == EntityFilterLogicNext.And);

    private int Value => MatchType switch
    {
        EntityMatchType.Id => Asset.GetAssetIdentity(),
        EntityMatchType.TypeId => TypeId,
        EntityMatchType.Classify => (int)ClassifyHelper.GetClassifyFilter(Filters).Value,
        EntityMatchType.Relationship => (int)Relationship,
        EntityMatchType.LifeCycle => (int)LifeCycle,
        _ => 0,
    };
}

/// <summary>An authored filter of up to six tests. Further ones are ignored.</summary>
public class EntityFilterCombinationInfo : IdentityData
{
    /// <summary>The name that authors see.</summary>
    public string _Name = "";
    public EntityFilterCombinationOption _option;
    public EntityFilterInfo[] _filters = [];

    private EntityFilterCombination _data;

    /// <summary>The compiled filter, made at the first access, and again if the number of tests has changed.</summary>
    public EntityFilterCombination Data
    {
        get
        {
            if (_data.Count != _filters.Length)
                _data = CreateCombination(_filters, _option);
            return _data;
        }
    }

    /// <summary>Compiles the tests into a filter. Without tests the option is ignored and everything passes.</summary>
    public static EntityFilterCombination CreateCombination(EntityFilterInfo[]? entries, EntityFilterCombinationOption option) =>
        entries is { Length: > 0 }
            ? new(option, [.. entries.Take(EntityFilterCombination.MAX).Select(entry => entry.Entry)])
            : default;
}

public class EntityFilterCombinationAsset : ConfigAsset<EntityFilterCombinationInfo>;

public class EntityFilterCombinationAssetReference(string guid = "") : ConfigAssetReference<EntityFilterCombinationAsset>(guid);

public static class EntityFilterCombinationAssetHelper
{
    /// <summary>The compiled filter. Without an asset everything passes.</summary>
    public static EntityFilterCombination Get(EntityFilterCombinationAsset? asset) => Get(asset?.data);

    /// <inheritdoc cref="Get(EntityFilterCombinationAsset)"/>
    public static EntityFilterCombination Get(EntityFilterCombinationInfo? info) => info?.Data ?? default;

    /// <summary>The compiled filter of a reference, whose record must be loaded.</summary>
    public static EntityFilterCombination Get(EntityFilterCombinationAssetReference? reference)
    {
        if (reference.IsNull())
            return default;
        var info = ConfigsManager.Instance.Read<EntityFilterCombinationInfo>(reference.GetAssetIdentity());
        return info?.Data ?? throw new InvalidOperationException($"The filter {reference.Guid} isn't loaded.");
    }
}
