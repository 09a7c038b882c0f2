namespace Engine.Objects;

/// <summary>A thing in a scene, or the template of one: a place in the tree and the components that make it what it is.</summary>
public sealed class GameObject : EngineObject
{
    public GameObject(string name = "", GameObject? parent = null) => throw new NotImplementedException();

    public Transform Transform => throw new NotImplementedException();

    /// <summary>A number from 0 to 31 that cameras choose by.</summary>
    public int Layer { get; set; }

    /// <summary>The object's own switch. It counts only while all objects above are active too.</summary>
    public bool IsActive => throw new NotImplementedException();

    public bool IsActiveInHierarchy => throw new NotImplementedException();

    /// <summary>The scene it stands in; null for a template.</summary>
    public Scene? Scene => throw new NotImplementedException();

    public void SetActive(bool active) => throw new NotImplementedException();

    public T AddComponent<T>() where T : Component, new() => throw new NotImplementedException();

    public Component AddComponent(Type type) => throw new NotImplementedException();

    /// <summary>The first component that is a T, in the order in which they were added.</summary>
    public T? GetComponent<T>() where T : class => throw new NotImplementedException();

    public void GetComponents<T>(List<T> into) where T : class => throw new NotImplementedException();

    /// <summary>Adds what the object and everything below it holds, in tree order.</summary>
    public void GetComponentsInChildren<T>(List<T> into, bool includeInactive = false) where T : class => throw new NotImplementedException();

    public T? GetComponentInParent<T>() where T : class => throw new NotImplementedException();
}
