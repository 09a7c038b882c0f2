using Engine.Content;
using Engine.Entities;
using Framework.Assets;
using Framework.Base;

namespace Framework.World;

/// <summary>Gives a kind of entity a buffer of weighted choices. Those with a weight of 0 are left out.</summary>
public abstract class WeightedSpawnWrapper<T, TElement> : EmptyComponentWrapper<TElement> where TElement : unmanaged, IEntityBufferElement
{
    protected abstract WeightedList<T> List { get; }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        var elements = new List<TElement>();
        var total = 0;
        foreach (var item in List._list)
        {
            if (item.weight > 0)
                elements.Add(Create(item.data, item.weight, total += item.weight));
        }
        build.AddBuffer<TElement>([.. elements]);
    }

    /// <param name="value">The choice.</param>
    /// <param name="weight">Its weight.</param>
    /// <param name="total">The sum of the weights up to and including this one.</param>
    protected abstract TElement Create(T value, int weight, int total);
}

/// <summary>The numbers of entities that a spawner may create at once.</summary>
public class WeightedSpawnCountWrapper : WeightedSpawnWrapper<int, WeightedSpawnCountElement>
{
    public WeightedList<int> Counts = [];

    protected override WeightedList<int> List => Counts;

    protected override WeightedSpawnCountElement Create(int value, int weight, int total) => new(value, weight, total);
}

/// <summary>The kinds of entities that a spawner may create.</summary>
public class WeightedSpawnEntityWrapper : WeightedSpawnWrapper<EntityDataAssetReference, WeightedSpawnEntityElement>, IAssetCollector
{
    public WeightedList<EntityDataAssetReference> Entities = [];

    protected override WeightedList<EntityDataAssetReference> List => Entities;

    public void CollectAssets(List<AssetReference> assets) => assets.AddRange(Entities.Where(entity => entity.NotNull()));

    protected override WeightedSpawnEntityElement Create(EntityDataAssetReference value, int weight, int total) =>
        new(value.GetAssetIdentity(), weight, total);
}

/// <summary>A weighted list of entity kinds that several spawners share.</summary>
public class WeightedEntitiesData : IdentityData
{
    public WeightedList<EntityDataAssetReference> Entities = [];
}

public class WeightedEntitiesAsset : ConfigAsset<WeightedEntitiesData>;

public class WeightedEntitiesAssetReference(string guid = "") : ConfigAssetReference<WeightedEntitiesAsset>(guid);
