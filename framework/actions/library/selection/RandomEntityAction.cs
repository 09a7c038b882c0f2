/*
 * Draws one kind of entity by weight from a fixed table inside the action. RandomEntityWrapper
 * builds the table when the action is created, from the list that its subclass supplies, either
 * its own or a shared asset. Execute then needs only one random number and a short search through
 * the running sums.
 */
using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>Draws one of up to eight kinds of entities, by their weights.</summary>
public struct RandomEntityAction : INativeAction
{
    public const int Max = EntityIds.Capacity;

    public int Count;
    public EntityIds Ids;

    /// <summary>The sums of the weights up to and including each kind.</summary>
    public EntityIds Accumulations;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Without kinds there is no last sum to read, so the draw is skipped and the first id is
        // written.
        var drawn = Count < 1 ? 0 : call.GetRandom().Next(0, Accumulations[Count - 1]);
        var pick = 0;
        // Finds the first sum above the drawn number. Weights 2, 3 and 5 give the sums 2, 5 and 10
        // and a draw from 0 to 9: 0 and 1 pick the first kind, 2 to 4 the second, 5 to 9 the
        // third.
        while (pick < Count - 1 && Accumulations[pick] <= drawn)
            pick++;
        call.Set(Write, Ids[pick]);
        return NativeActionNodeReturn.Succeed;
    }
}

public class RandomEntityActionWrapper : RandomEntityWrapper
{
    public WeightedList<EntityDataAssetReference> Entities = [];

    protected override WeightedList<EntityDataAssetReference> List => Entities;

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [.. Entities]);
}

/// <summary>Draws a kind of entity from a shared list.</summary>
public class RandomEntityActionRefWrapper : RandomEntityWrapper
{
    public WeightedEntitiesAssetReference? Asset;

    /// <summary>
    /// The shared list is read while the action is created, so it must be loaded by then.
    /// </summary>
    protected override WeightedList<EntityDataAssetReference> List =>
        ConfigsManager.Instance.Read<WeightedEntitiesData>(Asset.GetAssetIdentity())?.Entities
            ?? throw new InvalidOperationException($"The list of entities {Asset?.Guid} isn't loaded.");

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}

public abstract class RandomEntityWrapper : NativeInstantWrapper<RandomEntityAction>, IAssetCollector
{
    public BlackboardIndexInt Write;

    protected abstract WeightedList<EntityDataAssetReference> List { get; }

    public abstract void CollectAssets(List<AssetReference> assets);

    protected override void SetNativeData(ref RandomEntityAction data, in NativeActionCreateEssential essential)
    {
        data = new() { Write = Write };
        var sum = 0;
        foreach (var item in List._list)
        {
            // Entries without an entity or a positive weight take no place in the table. The sums
            // therefore rise strictly, as the search requires.
            if (item.data.IsNull() || item.weight <= 0)
                continue;
            // Checked after the skip, so only usable entries count. Further ones are dropped with
            // an error, and the table stays valid with the first kinds.
            if (data.Count == RandomEntityAction.Max)
            {
                Log.Error($"Random entity action supports max {RandomEntityAction.Max}");
                return;
            }
            data.Ids[data.Count] = item.data.GetAssetIdentity();
            data.Accumulations[data.Count] = sum += item.weight;
            data.Count++;
        }
    }
}
