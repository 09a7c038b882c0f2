namespace Game.Modes;

public class RogueCombatMapMainSystemWrapper : CombatMapMainSystemWrapper
{
    protected override CombatMapMainSystem MakeSystem() => new RogueCombatMapMainSystem();
}

/// <summary>Controls a level of the run through the breach in a world of its own. It goes like any other level.</summary>
public class RogueCombatMapMainSystem : CombatMapMainSystem;
