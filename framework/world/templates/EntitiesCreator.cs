using Engine.Objects;

namespace Framework.World;

/// <summary>An object in a scene that stands for entities.</summary>
public interface IEntitiesCreator
{
    string Key { get; }

    /// <summary>Whether the entities are created at the start.</summary>
    bool StartupGen { get; }
}

public class EntitiesCreator : Behaviour, IEntitiesCreator
{
    public string m_Key = "";
    public bool m_AutoCreate;

    public string Key => m_Key;

    public bool StartupGen => m_AutoCreate;
}
