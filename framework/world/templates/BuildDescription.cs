namespace Framework.World;

public enum TaragetLevel { Lv1 = 1, Lv2, Lv3 }

/// <summary>Says which level of which tower a kind of entity is. For authors only.</summary>
public class BuildDescription : ControllerWrapper
{
    public int TowerKey;
    public TaragetLevel TaragetLevel = TaragetLevel.Lv1;
}
