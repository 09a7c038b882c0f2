namespace Framework.Base;

/// <summary>The application's ids of nodes, worlds and entities.</summary>
public static class InstanceIDHelper
{
    private static UniqueIdentityGetter InstanceGetter;

    /// <summary>A new id with each read, on any thread.</summary>
    public static int Get => InstanceGetter.Get();

    public static void Create() => InstanceGetter = new(10000);

    public static void Dispose() => InstanceGetter.Dispose();
}
