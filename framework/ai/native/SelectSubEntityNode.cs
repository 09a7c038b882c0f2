using Engine.Content;
using Framework.Actions;
using Framework.Base;
using Framework.World;

namespace Framework.Ai;

/// <summary>
/// Finds the first child or member of an entity that passes a filter, such as one of its skills. Fails if there is none.
/// </summary>
public class SkillSelectSubEntityActionNode : NativeBehaviorNode<SelectSubEntityAction>, IAssetCollector
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public EntitySubTypeIncludes Includes = EntitySubTypeIncludes.Children | EntitySubTypeIncludes.Members;

    /// <summary>The filter. Without it all entities pass.</summary>
    public EntityFilterCombinationAssetReference? Filter;
    public BlackboardIndexEntityAbbr Write;

    public void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Filter]);

    protected override void InitializeNativeData(ref SelectSubEntityAction data, in NativeActionCreateEssential essential) =>
        data = new() { Entity = Entity, Includes = Includes, Filter = EntityFilterCombinationAssetHelper.Get(Filter), Write = Write };
}
