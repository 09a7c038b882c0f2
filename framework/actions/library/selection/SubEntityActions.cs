using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

/// <summary>The relatives of an entity that an action considers.</summary>
[Flags]
public enum EntitySubTypeIncludes { Children = 1, Members = 2 }

/// <summary>Adds up the counts of an entity's children or members that pass a filter.</summary>
public unsafe struct GetEntitySubCountAction : INativeAction
{
    public EntitySubTypeIncludes Includes;
    public Variable<EntitySelector> Entity;
    public EntityFilterCombination Filter;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var master = call.GetEntity(Entity);
        var sum = 0;
        if ((Includes & EntitySubTypeIncludes.Children) != 0)
            sum += Count(call, master, master->Children);
        if ((Includes & EntitySubTypeIncludes.Members) != 0)
            sum += Count(call, master, master->Members);
        call.Set(Write, sum);
        return NativeActionNodeReturn.Succeed;
    }

    private readonly int Count(in NativeActionCall call, EntityNode* master, EntityNodeWalk nodes)
    {
        var sum = 0;
        foreach (EntityNode* node in nodes)
        {
            if (Filter.Pass(master, node))
                sum += call.Accessor.GetCount(node);
        }
        return sum;
    }
}

public class SkillGetEntitySubCountAction : NativeInstantWrapper<GetEntitySubCountAction>, IAssetCollector
{
    public EntitySubTypeIncludes Includes = EntitySubTypeIncludes.Children;
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntityFilterCombinationAssetReference? Filter;
    public BlackboardIndexInt Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override void SetNativeData(ref GetEntitySubCountAction data, in NativeActionCreateEssential essential) =>
        data = new() { Includes = Includes, Entity = Entity, Filter = EntityFilterCombinationAssetHelper.Get(Filter), Write = Write };
}

/// <summary>Finds the first child or member of an entity that passes a filter. Fails if there is none.</summary>
public unsafe struct SelectSubEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntitySubTypeIncludes Includes;
    public EntityFilterCombination Filter;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var master = call.GetEntity(Entity);
        var found = (Includes & EntitySubTypeIncludes.Children) != 0 ? Find(master, master->Children) : null;
        if (found == null && (Includes & EntitySubTypeIncludes.Members) != 0)
            found = Find(master, master->Members);
        if (found == null)
            return NativeActionNodeReturn.Failed;
        call.Set(Write, new EntitySerialized(found));
        return NativeActionNodeReturn.Succeed;
    }

    private readonly EntityNode* Find(EntityNode* master, EntityNodeWalk nodes)
    {
        foreach (EntityNode* node in nodes)
        {
            if (Filter.Pass(master, node))
                return node;
        }
        return null;
    }
}

public class SkillSelectSubEntityAction : NativeInstantWrapper<SelectSubEntityAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntitySubTypeIncludes Includes = EntitySubTypeIncludes.Children | EntitySubTypeIncludes.Members;
    public EntityFilterCombinationAssetReference? Filter;
    public BlackboardIndexEntityAbbr Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override void SetNativeData(ref SelectSubEntityAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Includes = Includes, Filter = EntityFilterCombinationAssetHelper.Get(Filter), Write = Write };
}

/// <summary>Finds the first child or member of a kind. Fails if there is none.</summary>
public unsafe struct SelectSubEntityByIdAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public EntitySubTypeIncludes Includes;
    public Variable<int> Id;
    public BlackboardAccessor Write;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var id = call.Get(Id);
        if (id == 0)
            return NativeActionNodeReturn.Failed;
        var kind = new EntityFilterCombination(0, new EntityFilterEntry(EntityMatchType.Id, id));
        return new SelectSubEntityAction { Entity = Entity, Includes = Includes, Filter = kind, Write = Write }.Execute(call);
    }
}

public class SkillSelectSubEntityByIdAction : NativeInstantWrapper<SelectSubEntityByIdAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntitySubTypeIncludes Includes = EntitySubTypeIncludes.Children | EntitySubTypeIncludes.Members;
    public VariableEntityReference Asset = new();
    public BlackboardIndexEntityAbbr Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset.Asset]);

    protected override void SetNativeData(ref SelectSubEntityByIdAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Includes = Includes, Id = Asset, Write = Write };
}
