using System.Runtime.CompilerServices;
using Engine.Content;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>The ids of up to eight kinds of entities.</summary>
[InlineArray(Capacity)]
public struct EntityIds
{
    public const int Capacity = 8;

    private int _first;
}

/// <summary>Writes the kind at an index of a list. An index behind the end starts again at the first kind, or stays at the last.</summary>
public struct SelectEntityAssetAction : INativeAction
{
    public const int Capacity = EntityIds.Capacity;

    public EntityIds Ids;
    public int Count;
    public bool Loop;
    public Variable<int> Index;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        if (Count == 0)
            return NativeActionNodeReturn.Failed;
        var index = call.Get(Index);
        ArgumentOutOfRangeException.ThrowIfNegative(index, nameof(Index));
        call.Set(Write, Ids[Loop ? index % Count : Math.Min(index, Count - 1)]);
        return NativeActionNodeReturn.Succeed;
    }
}

public class SkillSelectEntityAssetAction : NativeInstantWrapper<SelectEntityAssetAction>, IAssetCollector
{
    public EntityDataAssetReference[] Assets = [];
    public VariableInfo<int> Index = 0;
    public bool Loop = true;
    public BlackboardIndexInt Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, Assets);

    protected override void SetNativeData(ref SelectEntityAssetAction data, in NativeActionCreateEssential essential)
    {
        if (Assets.Length is 0 or > SelectEntityAssetAction.Capacity)
            Log.Error($"{Assets.Length} count error");
        data = new() { Count = Math.Min(Assets.Length, SelectEntityAssetAction.Capacity), Loop = Loop, Index = Index, Write = Write };
        for (var i = 0; i < data.Count; i++)
            data.Ids[i] = Assets[i].GetAssetIdentity();
    }
}
