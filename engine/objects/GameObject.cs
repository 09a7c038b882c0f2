namespace Engine.Objects;

/// <summary>A thing in a scene, or the template of one: a place in the tree and the components that make it what it is.</summary>
public sealed class GameObject : EngineObject
{
    /// <summary>Replaced, never changed, so that it can be walked while components come and go.</summary>
    private Component[] _components;

    /// <summary>Set while the behaviours are being created. They are enabled only when all of them exist.</summary>
    private bool _isWaking;

    /// <summary>Makes an object. Without a parent it stands in the base scene.</summary>
    public GameObject(string name = "", GameObject? parent = null) : this(name, new Transform(), 1)
    {
        if (parent is { IsDestroyed: true })
            throw new ArgumentException($"{parent} has been destroyed.", nameof(parent));
        Transform.Enter(parent?.Transform, Scenes.Base);
        UpdateActivity();
        parent?.NoticeChildren();
    }

    internal GameObject(string name, Transform transform, int components)
    {
        Name = name;
        Transform = transform;
        transform.GameObject = this;
        _components = new Component[components];
        _components[0] = transform;
    }

    public Transform Transform { get; private set; }

    /// <summary>A word by which code knows objects that have names of their own.</summary>
    public string Tag { get; set; } = "";

    /// <summary>A number from 0 to 31 that cameras choose by.</summary>
    public int Layer { get; set; }

    /// <summary>The object's own switch. It counts only while all objects above are active too.</summary>
    public bool IsActive { get; internal set; } = true;

    /// <summary>Whether this object and all above it are active. Templates never are.</summary>
    public bool IsActiveInHierarchy { get; private set; }

    /// <summary>The scene it stands in; null for a template.</summary>
    public Scene? Scene
    {
        get
        {
            var root = Transform;
            while (root.Parent != null)
                root = root.Parent;
            return root.GameObject.SceneOfRoot;
        }
    }

    internal Scene? SceneOfRoot { get; set; }

    internal Component[] Components => _components;

    /// <summary>An object outside all scenes, to be copied or put into a scene later. Until then its behaviours aren't called.</summary>
    public static GameObject CreateTemplate(string name = "") => new(name, new Transform(), 1);

    public void SetActive(bool active)
    {
        IsActive = active;
        UpdateActivity();
    }

    public T AddComponent<T>() where T : Component, new()
    {
        var component = new T();
        Add(component);
        return component;
    }

    public Component AddComponent(Type type)
    {
        if (!type.IsSubclassOf(typeof(Component)))
            throw new ArgumentException($"{type} is no component.", nameof(type));
        var component = (Component)Activator.CreateInstance(type)!;
        Add(component);
        return component;
    }

    /// <summary>The first component that is a T, in the order in which they were added.</summary>
    public T? GetComponent<T>() where T : class
    {
        foreach (var component in _components)
        {
            if (component is T found)
                return found;
        }
        return null;
    }

    /// <summary>The first component of a type that is known only while the program runs.</summary>
    internal Component? GetComponentOf(Type type) => Array.Find(_components, component => component.GetType().IsAssignableTo(type));

    public void GetComponents<T>(List<T> into) where T : class
    {
        foreach (var component in _components)
        {
            if (component is T found)
                into.Add(found);
        }
    }

    /// <summary>Adds what the object and everything below it holds, in tree order, but for objects that are switched off.</summary>
    public void GetComponentsInChildren<T>(List<T> into, bool includeInactive = false) where T : class
    {
        if (!includeInactive && !IsActive)
            return;
        GetComponents(into);
        foreach (var child in Transform.Children)
            child.GameObject.GetComponentsInChildren(into, includeInactive);
    }

    public T? GetComponentInParent<T>() where T : class
    {
        for (var above = Transform; above != null; above = above.Parent)
        {
            if (above.GameObject.GetComponent<T>() is { } found)
                return found;
        }
        return null;
    }

    /// <summary>Wakes or stills this object and those below after its switch or its place in the tree has changed.</summary>
    internal void UpdateActivity()
    {
        var active = IsActive && (Transform.Parent == null ? SceneOfRoot != null : Transform.Parent.GameObject.IsActiveInHierarchy);
        if (active == IsActiveInHierarchy)
            return;
        RectTransform.MarkTree(Transform);
        var changed = Lifetime.RentList();
        Collect(active, changed);
        if (active)
            Wake(changed);
        else
        {
            foreach (var thing in changed)
                thing.UpdateLive();
        }
        Lifetime.Return(changed);
    }

    internal void UpdateLive()
    {
        foreach (var component in _components)
            (component as Behaviour)?.UpdateLive();
    }

    internal void NoticeChildren()
    {
        RectTransform.MarkTree(Transform);
        foreach (var component in _components)
            (component as Behaviour)?.NoticeChildren();
    }

    internal void Remove(Component component) => _components = Array.FindAll(_components, c => c != component);

    /// <summary>Whether behaviours of this object may be enabled.</summary>
    internal bool IsAwake => IsActiveInHierarchy && !_isWaking;

    private static void Wake(List<GameObject> things)
    {
        foreach (var thing in things)
            thing._isWaking = true;
        foreach (var thing in things)
        {
            foreach (var component in thing._components)
                (component as Behaviour)?.RunCreated();
        }
        foreach (var thing in things)
            thing._isWaking = false;
        foreach (var thing in things)
            thing.UpdateLive();
    }

    private void Collect(bool active, List<GameObject> changed)
    {
        IsActiveInHierarchy = active;
        changed.Add(this);
        foreach (var child in Transform.Children)
        {
            if (child.GameObject.IsActive)
                child.GameObject.Collect(active, changed);
        }
    }

    private void Add(Component component)
    {
        if (IsDestroyed)
            throw new InvalidOperationException($"{this} has been destroyed.");
        component.GameObject = this;
        if (component is Transform transform)
        {
            var old = Transform;
            if (old.GetType() == transform.GetType())
                throw new InvalidOperationException($"{this} already has a {transform.GetType().Name}.");
            transform.Replace(old);
            Transform = transform;
            _components = [transform, .. _components.AsSpan(1)];
            old.IsDestroyed = true;
            return;
        }
        _components = [.. _components, component];
        if (component is Behaviour behaviour)
        {
            behaviour.RunCreated();
            behaviour.UpdateLive();
        }
    }
}
