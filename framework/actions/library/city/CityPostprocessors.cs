using Framework.World;

namespace Framework.Actions;

/// <summary>A part of a building's state that is passed on to its successor.</summary>
public unsafe interface ICityInheritance
{
    static abstract void Write(EntityAccessor accessor, EntityNode* old, EntitySnapWriter writer);

    /// <summary>A component of the old building. Throws if it is missing.</summary>
    /// <param name="accessor">The accessor of the world.</param>
    /// <param name="old">The old building.</param>
    /// <param name="needed">The names of the required components, for the error message.</param>
    static T Get<T>(EntityAccessor accessor, EntityNode* old, string needed) where T : unmanaged
    {
        var component = accessor.Get<T>(old, safety: true);
        return component != null ? *component : throw new InvalidOperationException($"Entity({old->Id}) can not find {needed} Component.");
    }
}

public unsafe struct CityInheritPostprocessor<T> : ISpawnEntityPostprocess where T : ICityInheritance
{
    public Variable<EntitySelector> Entity;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        T.Write(call.Accessor, call.GetEntity(Entity), writer);
}

public abstract partial class CityInheritPostprocessorAction<T> : SpawnEntityPostprocessWrapper<CityInheritPostprocessor<T>>
    where T : ICityInheritance
{
    /// <summary>The old building.</summary>
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
}

/// <summary>Passes on the progress of a production. What is produced comes from the new kind.</summary>
public readonly unsafe struct InheritedProduction : ICityInheritance
{
    private const string Needed = "CityTimer or ProductionEntity";

    public static void Write(EntityAccessor accessor, EntityNode* old, EntitySnapWriter writer)
    {
        var timer = ICityInheritance.Get<CityTimer>(accessor, old, Needed);
        ICityInheritance.Get<ProductionEntity>(accessor, old, Needed);
        timer.IsPause = false;
        writer.Write(timer);
    }
}

public class CityTimerPostprocessorAction : CityInheritPostprocessorAction<InheritedProduction>;

/// <summary>Passes on the technology that is being studied.</summary>
public readonly unsafe struct InheritedStudy : ICityInheritance
{
    private const string Needed = "CityTimer or TechnologyTreeEntity";

    public static void Write(EntityAccessor accessor, EntityNode* old, EntitySnapWriter writer)
    {
        var timer = ICityInheritance.Get<CityTimer>(accessor, old, Needed);
        var study = ICityInheritance.Get<TechnologyTreeEntity>(accessor, old, Needed);
        timer.IsPause = false;
        writer.Write(timer);
        writer.Write(study);
    }
}

public class CityBuildingTechnologyDataPostprocessorAction : CityInheritPostprocessorAction<InheritedStudy>;

/// <summary>Passes on the amount in a store.</summary>
public readonly unsafe struct InheritedStore : ICityInheritance
{
    public static void Write(EntityAccessor accessor, EntityNode* old, EntitySnapWriter writer)
    {
        var store = ICityInheritance.Get<WarehouseEntity>(accessor, old, "CityTimer or WarehouseEntity");
        writer.Write(new WarehouseEntity { CurrentStorage = store.CurrentStorage });
    }
}

public class CityBuildingWareHouseDataPostprocessorAction : CityInheritPostprocessorAction<InheritedStore>;

/// <summary>Sets the construction work with which a new building starts.</summary>
public struct ConstructionStateDataPostprocessor : ISpawnEntityPostprocess
{
    public ConstructionStateType Type;
    public ConstructionWorkType work;

    public readonly void Execute(in NativeActionCall call, EntitySnapWriter writer) =>
        writer.Write(new ConstructionState { StateType = Type, WorkType = work });
}

public partial class ConstructionStateDataPostprocessorAction : SpawnEntityPostprocessWrapper<ConstructionStateDataPostprocessor>
{
    public ConstructionStateType Type;
    public ConstructionWorkType work;
}
