namespace Framework.Base;

/// <summary>The one T of the process, made when it is first asked for.</summary>
public static class Singleton<T> where T : class, new()
{
    private static T? _instance;

    public static T Instance => _instance ??= Instantiation.New<T>();
}
