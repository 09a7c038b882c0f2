/*
 * Writes a sheet's variables one after another into the blackboard, so their order decides each
 * one's place, and collects the assets of those that have any.
 */
using Engine.Content;
using Framework.Base;

namespace Framework.World;

/// <summary>Sets the initial values on an entity's blackboard.</summary>
public unsafe class EntityVariableWrapper : ComponentSetterWrapper<EntityBlackboard>, IAssetCollector
{
    public VariableSheet Sheet = new();

    public void CollectAssets(List<AssetReference> assets)
    {
        foreach (var variable in Sheet.Variables.OfType<IAssetCollector>())
            variable.CollectAssets(assets);
    }

    protected override void Set(ref EntityBlackboard data, EntityTemplateBuildEssential build)
    {
        var place = 0;
        foreach (var variable in Sheet.Variables)
        {
            var value = variable.GetValue();
            fixed (byte* bytes = value)
                data.InitProperty(place, value.Length, bytes);
            // Places count ints, lengths count bytes: after values of 4 and 12 bytes the next
            // place is 4. Lengths must be multiples of 4, as the division drops a remainder.
            place += value.Length / sizeof(int);
        }
    }
}
