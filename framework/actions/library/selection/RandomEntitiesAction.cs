/*
 * Draws several kinds from a list that is stored in native memory directly behind the action. The
 * wrapper reserves that space in NativeCount and fills it in SetNativeData; Execute then picks
 * from it by a random index. The size and the layout must change together.
 */
using System.Runtime.CompilerServices;
using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

[Flags]
public enum RandomOptions
{
    /// <summary>Draws no more than there are. One kind may still be drawn twice.</summary>
    NoRepeat = 1,
}

/// <summary>A kind of entity and its weight.</summary>
public readonly record struct WeightInt(int Weight, int Value);

/// <summary>Draws some kinds of entities with equal chances, and writes them one after another.</summary>
public unsafe struct RandomEntitiesAction : INativeAction
{
    public RandomOptions Options;
    public BlackboardAccessor Write;
    public Variable<int> Count;
    public BlobWeightIntArray Array;

    public readonly bool HasOptions(RandomOptions options) => (Options & options) != 0;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        // Reads the array through the action in its place in memory. The items lie behind the
        // struct, and a copy of it wouldn't bring them along.
        var items = call.Action->Body<RandomEntitiesAction>()->Array.Items;
        var count = call.Get(Count);
        if (HasOptions(RandomOptions.NoRepeat))
            count = Math.Min(count, items.Length);
        var random = call.GetRandom();
        for (var i = 0; i < count; i++)
            call.Set(Write + i, items[random.Next(0, items.Length)].Value);
        return NativeActionNodeReturn.Succeed;
    }
}

public unsafe class SkillRandomEntitiesAction : NativeInstantWrapper<RandomEntitiesAction>, IAssetCollector
{
    public WeightedList<EntityDataAssetReference> Entities = [];
    public VariableInfo<int> Count = 1;
    public RandomOptions Options;
    public BlackboardIndexInt Write;

    /// <summary>
    /// Room for the struct and all items. If the items weren't counted, writing them would run past
    /// the action's memory.
    /// </summary>
    public override int NativeCount =>
        NativeAction.Need(sizeof(RandomEntitiesAction) + Entities.Count * sizeof(WeightInt), NativeAction.SIZE);

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [.. Entities]);

    protected override void SetNativeData(ref RandomEntitiesAction data, in NativeActionCreateEssential essential)
    {
        // Execute needs at least one item, because an empty list has no valid index.
        if (Entities.Count == 0)
            throw new InvalidOperationException("There are no entities to draw from.");
        data = new() { Options = Options, Write = Write, Count = Count };
        var items = Entities._list.ConvertAll(item => new WeightInt(item.weight, item.data.GetAssetIdentity()));
        // Must follow the assignment above, which would overwrite the array again. Adding 1 to the
        // pointer skips one whole struct, to the first byte behind it.
        BlobWeightIntArray.Write(ref data.Array, (RandomEntitiesAction*)Unsafe.AsPointer(ref data) + 1, items);
    }
}
