using System.Diagnostics.CodeAnalysis;

namespace Engine.Objects;

/// <summary>Copying and destroying.</summary>
public static class Lifetime
{
    /// <summary>Whether there is no such object, or no longer.</summary>
    public static bool IsMissing([NotNullWhen(false)] object? thing) => thing is null or EngineObject { IsDestroyed: true };

    /// <summary>
    /// Copies an object with everything below it. References inside the original become references inside the copy; assets stay
    /// shared. A component stands for its whole object. The copy of an active template is created and enabled inside this call.
    /// </summary>
    public static T Instantiate<T>(T original, Transform? parent = null) where T : EngineObject => throw new NotImplementedException();

    /// <summary>The object is missing from now on; its last moments run at the end of the frame. A missing object is ignored.</summary>
    public static void Destroy(EngineObject? thing) => throw new NotImplementedException();

    /// <summary>Destroys at once, its last moments included.</summary>
    public static void DestroyNow(EngineObject? thing) => throw new NotImplementedException();

    /// <summary>Moves the object to the base scene, where no scene change reaches it.</summary>
    public static void KeepAcrossScenes(GameObject thing) => throw new NotImplementedException();
}
