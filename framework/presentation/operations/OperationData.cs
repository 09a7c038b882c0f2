using Engine.Content;
using Engine.Entities;
using Engine.Maths;
using Engine.Memory;
using Framework.Actions;
using Framework.Assets;
using Framework.Base;
using Framework.Map;
using Framework.World;

namespace Framework.Presentation;

/// <summary>How units aim by themselves.</summary>
[Authored]
public class OperationAiData
{
    public OperationAiOptions Options = OperationAiOptions.AutoTargeting | OperationAiOptions.PreferredTarget | OperationAiOptions.AutoSeeking
        | OperationAiOptions.AutoAiming | OperationAiOptions.PredictionSeeking | OperationAiOptions.PredictionAiming;
    public float MaxSeekDistance = 100;

    /// <summary>Where between the smallest and the largest range a unit likes to stand.</summary>
    public float PreferredDistanceScale = 0.8f;

    /// <summary>Degrees by which the aim may be off.</summary>
    public float AimJitter = 10;
    public float ApproachSpeed = 10;
}

/// <summary>Which entities can be aimed at.</summary>
[Authored]
public class OperationTargetingSetting
{
    public OperationTargetingOptions Options;
    public int MaxTarget = 1;

    /// <summary>Without one all are equally good.</summary>
    public EntityTargetEvaluatorAssetReference? EvaluatorAsset;

    /// <summary>Without one all will do.</summary>
    public EntityFilterCombinationAssetReference? Filter;
}

/// <summary>Which points of the ground can be aimed at.</summary>
[Authored]
public class OperationPointingSetting
{
    public OperationPointingOptions Options;

    /// <summary>Takes the nearest point on the way back to the master where the one that is meant won't do.</summary>
    public bool AlwaysSucceed;
    public float Size = 1;
    public int AgentType;
    public int AreaMask = 1;
}

/// <summary>How a skill, an item or a building is aimed. Of the last settings only those count that the type asks for.</summary>
public unsafe class OperationData : IdentityData, IAssetCollector, IDestroyable
{
    public OperationType Type;
    public float MinRange;
    public float MaxRange = 5;

    /// <summary>What the player sees meanwhile.</summary>
    public IndicatorContainerAssetReference? Indicator;
    public OperationAiData Ai = new();
    public OperationTargetingSetting Targeting = new();
    public OperationPointingSetting Pointing = new();

    /// <summary>The tiles that it needs.</summary>
    public TiledPatternData Fitting = new();

    [NonSerialized] private Operation* _native;

    /// <summary>All entities share this one, which goes with the record. It is made when it is first asked for.</summary>
    public Operation* Native => _native == null ? _native = Build() : _native;

    public void Destroy()
    {
        NativeMemory.Free(_native, AllocatorKind.Persistent);
        _native = null;
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        AssetCollectorHelper.Collect(assets, [Indicator, Targeting.Filter, Targeting.EvaluatorAsset]);
        Fitting.CollectAssets(assets);
    }

    private Operation* Build()
    {
        var operation = new Operation
        {
            Type = Type,
            MaxDistance = MaxRange,
            MinDistance = MinRange,
            Indicator = Indicator.GetAssetIdentity(),
            Ai = new()
            {
                Options = Ai.Options,
                MaxSeekDistance = Ai.MaxSeekDistance,
                PreferredDistance = MinRange + (MaxRange - MinRange) * Ai.PreferredDistanceScale,
                AllowJitter = MathF.Cos(Ai.AimJitter * Mathematics.DegreesToRadians),
                ApproachValue = Ai.ApproachSpeed,
            },
        };
        switch (Type)
        {
            case OperationType.Point:
                operation.Pointing = new()
                {
                    Options = Pointing.Options,
                    Size = Pointing.Size,
                    AgentType = Pointing.AgentType,
                    AreaMask = Pointing.AreaMask,
                    AlwaysSucceed = Pointing.AlwaysSucceed,
                };
                break;
            case OperationType.Target:
                operation.Targeting = new()
                {
                    Options = Targeting.Options,
                    MaxTarget = Targeting.MaxTarget,
                    Filter = EntityFilterCombinationAssetHelper.Get(Targeting.Filter),
                    Evaluator = ConfigsManager.Instance.Read<EntityTargetEvaluatorData>(Targeting.EvaluatorAsset.GetAssetIdentity())?.Native
                        ?? default,
                };
                break;
            case OperationType.Rect:
                operation.FitRequire = Fitting.GetPattern();
                break;
        }
        var native = NativeMemory.AllocateZeroed<Operation>(1, AllocatorKind.Persistent);
        *native = operation;
        return native;
    }
}

public class OperationalAsset : ConfigAsset<OperationData>;

public class OperationalAssetReference(string guid = "") : ConfigAssetReference<OperationalAsset>(guid);

/// <summary>Lets the player, or a unit itself, aim the entities of a kind.</summary>
public abstract unsafe class OperationalWrapper : ComponentWrapper, IAssetCollector
{
    protected abstract OperationData? Data { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<Operational>();
        types.Attach<LauncherInput>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        if (Data is { } data)
            build.AddComponent(new Operational(data.Native));
    }

    public abstract void CollectAssets(List<AssetReference> assets);
}

/// <summary>The same for a kind that is aimed like no other.</summary>
public class OperatableWrapper : OperationalWrapper, IDestroyable
{
    public OperationData Operation = new();

    protected override OperationData Data => Operation;

    public override void CollectAssets(List<AssetReference> assets) => Operation.CollectAssets(assets);

    public void Destroy() => Operation.Destroy();
}

/// <summary>The same for kinds that are aimed alike.</summary>
public class OperationalRefWrapper : OperationalWrapper
{
    public OperationalAssetReference? Asset;

    protected override OperationData? Data => ConfigsManager.Instance.Read<OperationData>(Asset.GetAssetIdentity());

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}
