namespace Game.Modes;

public class RogueCombatMapMainSystemWrapper : CombatMapMainSystemWrapper
{
    protected override CombatMapMainSystem MakeSystem() => new RogueCombatMapMainSystem();
}

/// <summary>
/// Controls a level of the run through the breach, as any other, in a world made for such levels. The game has none: all its levels share
/// one, where <see cref="RogueFight"/> adds the rules of the run.
/// </summary>
public class RogueCombatMapMainSystem : CombatMapMainSystem;
