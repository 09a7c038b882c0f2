/*
 * Starts the timed search of a pile of debris, and tells piles from other entities. An entity
 * counts as a pile if it has a DebrisPilesEntity; a search needs a CityTimer as well. Starting a
 * search sets the timer and the pile's State together, while the check only reads.
 */
using Framework.World;

namespace Framework.Actions;

/// <summary>Starts the search of a pile of debris. A running search goes on.</summary>
public unsafe struct SearchDebrisPilesEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var entity = call.GetEntity(Entity);
        var pile = call.Accessor.Get<DebrisPilesEntity>(entity, safety: true);
        var timer = call.Accessor.Get<CityTimer>(entity, safety: true);
        if (pile == null || timer == null)
            return NativeActionNodeReturn.Failed;
        // Returns before the timer is started again, so repeated calls don't restart a running
        // search. If just one of the two conditions holds, the search starts anew.
        if (pile->State == CityWorkState.Working && timer->Started)
            return NativeActionNodeReturn.Succeed;
        timer->Start(pile->SearchTime, 1);
        pile->State = CityWorkState.Working;
        return NativeActionNodeReturn.Succeed;
    }
}

public partial class SkillSearchDebrisPilesEntityAction : NativeInstantWrapper<SearchDebrisPilesEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
}

/// <summary>Checks whether an entity is a pile of debris, or isn't one.</summary>
public unsafe struct CheckDebrisPilesEntityAction : INativeAction
{
    public Variable<EntitySelector> Entity;
    public bool IsDebrisPilesEntity;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var isPile = call.Accessor.Get<DebrisPilesEntity>(call.GetEntity(Entity), safety: true) != null;
        // Compares two booleans, so with IsDebrisPilesEntity false the action succeeds for
        // entities that lack the component.
        return isPile == IsDebrisPilesEntity ? NativeActionNodeReturn.Succeed : NativeActionNodeReturn.Failed;
    }
}

public partial class SkillCheckDebrisPilesEntityAction : NativeInstantWrapper<CheckDebrisPilesEntityAction>
{
    public VariableEntitySelector Entity = VariableEntitySelector.ConstantMySelf;
    public bool IsDebrisPilesEntity;
}
