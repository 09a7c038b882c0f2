using Framework.World;

namespace Framework.Actions;

/// <summary>Describes how monsters are spread over a path. For authors only.</summary>
public class AutoMonsterGenerator : ControllerWrapper
{
    public int SubPathCount = 3;
    public float LineWidth = 1;
    public float DefaultSpeed = 4;
    public VariableEntitySelector PathSelector = new();
}
