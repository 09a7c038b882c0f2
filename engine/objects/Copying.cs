using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Engine.Objects;

/// <summary>
/// One call of <see cref="Lifetime.Instantiate"/>. Every object under copy remembers its copy until the end, so that references are
/// led into the copy without a search.
/// </summary>
internal sealed class Copying
{
    private static readonly Stack<Copying> Free = new();

    private readonly List<EngineObject> _originals = [];

    /// <summary>The records, lists and arrays copied so far: what two fields share, their copies share too.</summary>
    private readonly Dictionary<object, object> _data = new(ReferenceEqualityComparer.Instance);

    public static T Instantiate<T>(T original, Transform? parent) where T : EngineObject
    {
        if (parent is { IsDestroyed: true })
            throw new ArgumentException($"{parent} has been destroyed.");
        var copy = CopyOutside(original);
        if ((copy as GameObject ?? (copy as Component)?.GameObject) is { } thing)
        {
            thing.Transform.Enter(parent, Scenes.Base);
            thing.UpdateActivity();
            parent?.GameObject.NoticeChildren();
        }
        return copy;
    }

    /// <summary>A copy that stands in no scene yet.</summary>
    public static T CopyOutside<T>(T original) where T : EngineObject
    {
        if (original.IsDestroyed)
            throw new ArgumentException($"{original} has been destroyed.");
        var work = Free.TryPop(out var free) ? free : new Copying();
        try
        {
            return (T)work.Copy(original);
        }
        finally
        {
            work.Finish();
        }
    }

    [return: NotNullIfNotNull(nameof(thing))]
    public static EngineObject? Redirect(EngineObject? thing) => thing?.CopyInProgress ?? thing;

    /// <summary>
    /// The copy of what a field holds. Where content can't have made that, the field keeps what the copy's constructor put there.
    /// </summary>
    // Merely weighing whether to inline this would cost a millisecond for each type that is copied.
    [MethodImpl(MethodImplOptions.NoInlining)]
    public object? Copy(object? value, object? made)
    {
        if (value is null or string)
            return value;
        if (value is EngineObject thing)
            return Redirect(thing);
        if (_data.TryGetValue(value, out var copy))
            return copy;
        var copier = DataCopier.Of(value.GetType());
        return copier.IsAuthored ? copier.Copy(value, made, this) : made;
    }

    public void Remember(object original, object copy) => _data.Add(original, copy);

    private EngineObject Copy(EngineObject original)
    {
        switch (original)
        {
            case GameObject thing:
                CopyTree(thing, null);
                break;
            case Component component:
                CopyTree(component.GameObject, null);
                break;
            case ScriptableAsset:
                Pair(original, (EngineObject)Activator.CreateInstance(original.GetType(), true)!);
                original.CopyInProgress!.Name = original.Name;
                break;
            default:
                throw new ArgumentException($"{original} can't be copied: everybody shares it.", nameof(original));
        }
        foreach (var one in _originals)
            FieldCopier.Of(one.GetType()).Copy(one, one.CopyInProgress!, this);
        return original.CopyInProgress!;
    }

    private void CopyTree(GameObject original, Transform? parent)
    {
        var components = original.Components;
        Transform place = original.Transform is RectTransform ? new RectTransform() : new Transform();
        place.CopyPlace(original.Transform);
        var copy = new GameObject(original.Name, place, components.Length)
        {
            Tag = original.Tag,
            Layer = original.Layer,
            IsActive = original.IsActive,
        };
        Pair(original, copy);
        Pair(original.Transform, place);
        for (var i = 1; i < components.Length; i++)
        {
            var component = (Component)Activator.CreateInstance(components[i].GetType(), true)!;
            copy.Components[i] = component;
            component.GameObject = copy;
            if (component is Behaviour behaviour)
                behaviour.Enabled = ((Behaviour)components[i]).Enabled;
            Pair(components[i], component);
        }
        if (parent != null)
            place.Enter(parent, null);
        foreach (var child in original.Transform.Children)
            CopyTree(child.GameObject, place);
    }

    private void Pair(EngineObject original, EngineObject copy)
    {
        original.CopyInProgress = copy;
        _originals.Add(original);
    }

    private void Finish()
    {
        foreach (var one in _originals)
            one.CopyInProgress = null;
        _originals.Clear();
        _data.Clear();
        Free.Push(this);
    }
}
