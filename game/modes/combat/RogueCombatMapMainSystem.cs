namespace Game.Modes;

public class RogueCombatMapMainSystemWrapper : CombatMapMainSystemWrapper
{
    protected override CombatMapMainSystem MakeSystem() => new RogueCombatMapMainSystem();
}

/// <summary>Controls a level of the run through the breach, as any other. Not used yet: these levels share the world of all.</summary>
public class RogueCombatMapMainSystem : CombatMapMainSystem;
