namespace Framework.App;

/// <summary>Marks a static method that the loader calls once the game's assemblies are there. Lower priorities come first.</summary>
[AttributeUsage(AttributeTargets.Method)]
public class InitializeOnAssemblyLoadAttribute(int priority) : Attribute
{
    public int priority { get; } = priority;
}
