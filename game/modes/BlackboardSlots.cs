namespace Game.Modes;

/// <summary>
/// The slots of blackboards that the game writes or reads itself. They have the same names and numbers as in content/slots.json, which the
/// packer compares with them.
/// </summary>
public static class BlackboardSlots
{
    public static class World
    {
        /// <summary>1 while enemies may come, which a guide can hold back after the fight has started.</summary>
        public const int IsUnderWay = 14;
    }

    public static class MasterProperty
    {
        /// <summary>A unit's chance for critical blows, and their additional damage, in percent.</summary>
        public const int Crit = 0, CritDamage = 1;
    }

    public static class LauncherProperty
    {
        /// <summary>The worker who puts up a building, on the building's card.</summary>
        public const int Worker = 0;

        /// <summary>The energy that a card, an upgrade or a repair costs.</summary>
        public const int Cost = 2;

        /// <summary>The kind of unit that a card brings.</summary>
        public const int Unit = 3;
    }
}
