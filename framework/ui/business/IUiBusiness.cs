using Engine.Content;
using Framework.Base;

namespace Framework.Ui;

/// <summary>What a screen does: it reads and writes its view's elements and hears what the player does with them.</summary>
public interface IUiBusiness : IComponent
{
    IUiHandle? Handle { get; set; }

    /// <summary>The argument that the screen was opened with.</summary>
    object? Parameter { get; set; }

    UiView? View { get; }

    void SetUiView(UiView? view);
}

[Authored]
public interface IUiBusinessProvider
{
    IUiBusiness Create();
}

public class UiBusinessWrapper<T> : IUiBusinessProvider where T : IUiBusiness, new()
{
    public IUiBusiness Create() => new T();
}
