using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Framework.Assets;
using Framework.Base;
using Framework.World;

namespace Framework.Combat;

/// <summary>Lets a kind of entity detect the bodies within a shape. Derived classes have the different shapes.</summary>
public abstract class PhysicsTriggerWrapper : SettingsComponentWrapper<PhysicsTrigger>, IAssetCollector
{
    /// <summary>The number of bodies that the trigger holds at once.</summary>
    public int Capacity = 4;

    /// <summary>The number of contacts after which the entity is disposed; 0 for no limit.</summary>
    public int CrispNum;
    public PhysicsTriggerOptions Options;

    /// <summary>Rates the bodies if there are more than the trigger can hold. Without it the nearest are chosen.</summary>
    public EntityTargetEvaluatorAssetReference? EvaluatorAsset;

    /// <summary>The filter for entities that are detected. Without it all are.</summary>
    public EntityFilterCombinationAssetReference? Filter;

    protected abstract PhysicsShape Shape { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        base.BuildArchetypes(types);
        types.Attach<PhysicsTriggerCounter>();
        types.Attach<CollisionEvent>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        base.BuildTemplate(build);
        build.AddComponent(new PhysicsTriggerCounter(CrispNum > 0 ? (ushort)Math.Min(CrispNum, ushort.MaxValue) : ushort.MaxValue, 0));
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        if (Filter.NotNull())
            assets.Add(Filter!);
        if (EvaluatorAsset.NotNull())
            assets.Add(EvaluatorAsset!);
    }

    protected override PhysicsTrigger Create(CombatTick tick) => new()
    {
        Shape = Shape,
        Filter = EntityFilterCombinationAssetHelper.Get(Read<EntityFilterCombinationInfo>(Filter)),
        Evaluator = Read<EntityTargetEvaluatorData>(EvaluatorAsset)?.Native ?? default,
        Capacity = Capacity,
        Options = Options,
    };

    private static T? Read<T>(AssetReference? asset) where T : class =>
        asset.NotNull() ? ConfigsManager.Instance.Read<T>(asset.GetAssetIdentity()) : null;
}

public class PhysicsTriggerBoxWrapper : PhysicsTriggerWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;
    public float3 Size = new(1);

    protected override PhysicsShape Shape => ShapeSettings.Box(Size, Center);
}

public class PhysicsTriggerCylinderWrapper : PhysicsTriggerWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;
    public float Diameter = 1;
    public float Height = 1;

    protected override PhysicsShape Shape => ShapeSettings.Cylinder(Diameter, Height, Center);
}

public class PhysicsTriggerSectorWrapper : PhysicsTriggerWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Foot;
    public float Diameter = 1;
    public float Height = 1;

    /// <summary>The whole angle in degrees.</summary>
    public float Angles = 120;

    protected override PhysicsShape Shape =>
        new() { Type = PhysicsShapeType.Sector, Values = new(Diameter, Height, CombatUtility.ToRadian(Angles)), offset = Center };
}

public class PhysicsTriggerSphereWrapper : PhysicsTriggerWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Middle;
    public float Diameter = 1;

    protected override PhysicsShape Shape => ShapeSettings.Sphere(Diameter, Center);
}

public class PhysicsTriggerRayWrapper : PhysicsTriggerWrapper
{
    /// <inheritdoc cref="PhysicsShape.offset"/>
    public float3 Center = ShapeSettings.Middle;
    public float Distance = 100;

    protected override PhysicsShape Shape => new() { Type = PhysicsShapeType.Ray, Values = new(Distance, 0, 0), offset = Center };
}

/// <summary>Detects bodies around a tile. The entity stands at the lower corner of the tile.</summary>
public class PhysicsTriggerTileWrapper : PhysicsTriggerWrapper
{
    /// <summary>The size along x and z.</summary>
    public float2 Size = new(1);

    protected override PhysicsShape Shape => new() { Type = PhysicsShapeType.Tile, Values = new(Size.X, Size.Y, Size.Y) };
}
