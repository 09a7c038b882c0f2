/*
 * Forwards a component's transform, name and lookups to the object that holds it.
 */
namespace Engine.Objects;

public abstract class Component : EngineObject
{
    public GameObject GameObject { get; internal set; } = null!;
    public Transform Transform => GameObject.Transform;

    /// <summary>
    /// Renaming one component renames its object, and so its sibling components.
    /// </summary>
    public override string Name { get => GameObject.Name; set => GameObject.Name = value; }

    public T? GetComponent<T>() where T : class => GameObject.GetComponent<T>();
}
