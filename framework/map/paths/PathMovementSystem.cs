using Framework.World;

namespace Framework.Map;

/// <summary>Would move units along their paths, as <see cref="PathFindingSystem"/> does. Not implemented: its updates throw.</summary>
public class PathMovementSystemWrapper : CombatSystemWrapper<PathMovementSystem>;

/// <inheritdoc cref="PathMovementSystemWrapper"/>
public sealed class PathMovementSystem : CombatSystem
{
    protected override void OnUpdate() => throw new NotImplementedException();
}
