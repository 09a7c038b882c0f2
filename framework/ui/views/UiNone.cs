using Engine.Canvas;

namespace Framework.Ui;

/// <summary>Stands on elements that are only shown, hidden or measured, so that a key can name them.</summary>
public sealed class UiNone : UiBehaviour;
