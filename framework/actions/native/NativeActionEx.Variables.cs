/*
 * Resolves the parameters of running actions to values and writes their results back. A parameter
 * is either a constant, returned as it is, or an address whose scope selects the storage and whose
 * index selects the place in it. Reads branch by scope to the track, its routine, the world's
 * blackboard, or the launcher, master or owner of the track. Writes reach only some of these
 * scopes, so a scope added for reading stays unwritable until it gets its own case there.
 */
using System.Runtime.CompilerServices;
using Engine.Maths;
using Framework.World;

namespace Framework.Actions;

public unsafe partial struct NativeActionEx
{
    /// <summary>The value of a parameter.</summary>
    public readonly T GetVariable<T>(NativeTrackRuntime* track, in Variable<T> variable) where T : unmanaged =>
        variable.IsConstant ? variable.Value : GetBlackboard<T>(track, variable.Accessor);

    /// <summary>The camp of a new entity.</summary>
    public readonly EntityCamp GetVariable(
        NativeTrackRuntime* track, Variable<SpawnEntityCamp> variable, EntityNode* parent, EntityNode* group, EntityNode* target) =>
        variable.IsConstant
            ? CampSettingHelper.GetCamp(variable.Value, parent, group, target)
            : GetBlackboard<EntityCamp>(track, variable.Accessor);

    /// <summary>
    /// Only the number scopes check the address's value type; for the others, T goes straight to
    /// the storage, so the caller must ask for the type that the slot is meant to hold. A scope
    /// without a case, None included, throws.
    /// </summary>
    public readonly T GetBlackboard<T>(NativeTrackRuntime* track, BlackboardAccessor accessor) where T : unmanaged => accessor.Scope switch
    {
        // Index counts within one scope: index 2 of Track and index 2 of Routine are different
        // places, and tracks with the same Root share the latter.
        RoutineScope.Track => track->Blackboard.Get<T>(accessor.Index),
        RoutineScope.Routine => track->Root->Blackboard.Get<T>(accessor.Index),
        RoutineScope.RoutineInput => track->Root->Input.Get<T>(accessor.Index),
        RoutineScope.World => SystemBlackboard->GetProperty<T>(accessor.Index),
        RoutineScope.LauncherProperty => GetEntityProperty<T>(track->Root->Launcher, accessor.Index),
        RoutineScope.MasterProperty => GetEntityProperty<T>(track->Root->Master, accessor.Index),
        RoutineScope.TrackProperty => GetEntityProperty<T>(track->GetBelongs(Nodes), accessor.Index),
        RoutineScope.MasterNumber => GetEntityNumber<T>(track->Root->Master, accessor),
        RoutineScope.LauncherNumber => GetEntityNumber<T>(track->Root->Launcher, accessor),
        RoutineScope.TrackNumber => GetEntityNumber<T>(track->GetBelongs(Nodes), accessor),
        _ => throw new Exception($"Get Blackboard from {accessor.Scope} ERROR"),
    };

    /// <summary>Writes a value to a blackboard. Without an address nothing is written.</summary>
    public readonly void SetBlackboard<T>(NativeTrackRuntime* track, BlackboardAccessor accessor, T value) where T : unmanaged
    {
        switch (accessor.Scope)
        {
            // Unlike a read, which throws for None, a write ignores it, so an action can call this
            // without testing whether its result is wanted.
            case RoutineScope.None:
                break;
            case RoutineScope.Track:
                track->Blackboard.Set(accessor.Index, value);
                break;
            case RoutineScope.Routine:
                track->Root->Blackboard.Set(accessor.Index, value);
                break;
            case RoutineScope.LauncherProperty:
                Accessor.GetBlackboard(Nodes[track->Root->Launcher])->SetProperty(accessor.Index, value);
                break;
            case RoutineScope.MasterProperty:
                Accessor.GetBlackboard(Nodes[track->Root->Master])->SetProperty(accessor.Index, value);
                break;
            case RoutineScope.TrackProperty:
                Accessor.GetBlackboard(track->GetBelongsNode(Nodes))->SetProperty(accessor.Index, value);
                break;
            // Routine input, the world's blackboard and entity numbers end here: actions can read
            // them but not write them.
            default:
                throw new Exception($"write to {accessor.Scope} isn't allowed");
        }
    }

    public readonly T GetEntityProperty<T>(EntityAbbr entity, int slot) where T : unmanaged =>
        Accessor.GetBlackboard(Nodes[entity])->GetProperty<T>(slot);

    /// <summary>One of a fighter's numbers, converted to the integer or float that the address asks for.</summary>
    public readonly T GetEntityNumber<T>(EntityAbbr entity, BlackboardAccessor accessor) where T : unmanaged
    {
        // BitCast needs types of equal size, hence the test for four bytes. Only the size of T is
        // tested, so T itself must agree with ValueType.
        if (accessor.ValueType is not (VariableValueType.Int or VariableValueType.Float) || sizeof(T) != sizeof(int))
            throw new NotSupportedException($"can't read {accessor.ValueType} from entity number");
        var number = Accessor.GetNumber(Nodes[entity])->Value[accessor.Index];
        // ValueType picks the conversion, then BitCast passes the bits on unchanged: with Int, a
        // number that ToInt turns into 3 arrives as the int 3.
        return accessor.ValueType == VariableValueType.Int
            ? Unsafe.BitCast<int, T>(Mathematics.ToInt(number))
            : Unsafe.BitCast<float, T>(number);
    }
}
