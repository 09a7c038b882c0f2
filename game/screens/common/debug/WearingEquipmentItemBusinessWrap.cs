using Engine.Objects;

namespace Game.Screens;

/// <summary>For items of equipment that somebody wears. It does nothing yet, neither at its start nor later.</summary>
public class WearingEquipmentItemBusinessWrap : Behaviour;
