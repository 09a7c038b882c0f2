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

/// <summary>The settings for units that aim on their own.</summary>
[Authored]
public class OperationAiData
{
    public OperationAiOptions Options = OperationAiOptions.AutoTargeting | OperationAiOptions.PreferredTarget
        | OperationAiOptions.AutoSeeking | OperationAiOptions.AutoAiming
        | OperationAiOptions.PredictionSeeking | OperationAiOptions.PredictionAiming;
    public float MaxSeekDistance = 100;

    /// <summary>The preferred distance, from 0 for the smallest range to 1 for the largest.</summary>
    public float PreferredDistanceScale = 0.8f;

    /// <summary>The accepted aiming error in degrees.</summary>
    public float AimJitter = 10;
    public float ApproachSpeed = 10;
}

/// <summary>The settings for aiming at entities.</summary>
[Authored]
public class OperationTargetingSetting
{
    public OperationTargetingOptions Options;
    public int MaxTarget = 1;

    /// <summary>The rating of targets. Without it all are equally good.</summary>
    public EntityTargetEvaluatorAssetReference? EvaluatorAsset;

    /// <summary>The filter for targets. Without it all pass.</summary>
    public EntityFilterCombinationAssetReference? Filter;
}

/// <summary>The settings for aiming at points on the ground.</summary>
[Authored]
public class OperationPointingSetting
{
    public OperationPointingOptions Options;

    /// <summary>Whether an unsuitable point is replaced by the nearest suitable one on the way back to the master.</summary>
    public bool AlwaysSucceed;
    public float Size = 1;
    public int AgentType;
    public int AreaMask = 1;
}

/// <summary>
/// The settings for aiming a skill, an item or a building. Of the last three, only the one that belongs to the type is used.
/// </summary>
public unsafe class OperationData : IdentityData, IAssetCollector, IDestroyable
{
    public OperationType Type;
    public float MinRange;
    public float MaxRange = 5;

    /// <summary>The indicators that are shown while the player aims.</summary>
    public IndicatorContainerAssetReference? Indicator;
    public OperationAiData Ai = new();
    public OperationTargetingSetting Targeting = new();
    public OperationPointingSetting Pointing = new();

    /// <summary>The tiles that are needed.</summary>
    public TiledPatternData Fitting = new();

    [NonSerialized] private Operation* _native;

    /// <summary>The native form, which is created at the first access. All entities share it, and it is freed with the record.</summary>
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
                    Evaluator = ConfigsManager.Instance.Read<EntityTargetEvaluatorData>(
                        Targeting.EvaluatorAsset.GetAssetIdentity())?.Native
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

/// <summary>Lets the entities of a kind be aimed, by the player or by a unit's mind.</summary>
public abstract unsafe class OperationalWrapper : ComponentWrapper, IAssetCollector
{
    /// <summary>How the entities are aimed; null without settings.</summary>
    public Operation* Native => Data == null ? null : Data.Native;

    protected abstract OperationData? Data { get; }

    public override void BuildArchetypes(List<ComponentType> types)
    {
        types.Attach<Operational>();
        types.Attach<LauncherInput>();
    }

    public override void BuildTemplate(EntityTemplateBuildEssential build)
    {
        if (Native != null)
            build.AddComponent(new Operational(Native));
    }

    public abstract void CollectAssets(List<AssetReference> assets);
}

/// <summary>Lets the entities of a kind be aimed, with settings of their own.</summary>
public class OperatableWrapper : OperationalWrapper, IDestroyable
{
    public OperationData Operation = new();

    protected override OperationData Data => Operation;

    public override void CollectAssets(List<AssetReference> assets) => Operation.CollectAssets(assets);

    public void Destroy() => Operation.Destroy();
}

/// <summary>Lets the entities of a kind be aimed, with settings that several kinds share.</summary>
public class OperationalRefWrapper : OperationalWrapper
{
    public OperationalAssetReference? Asset;

    protected override OperationData? Data => ConfigsManager.Instance.Read<OperationData>(Asset.GetAssetIdentity());

    public override void CollectAssets(List<AssetReference> assets) => AssetCollectorHelper.Collect(assets, [Asset]);
}
