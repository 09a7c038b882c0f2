namespace Framework.Ui;

/// <summary>Makes the bound properties of the canvas's controls.</summary>
public static class CanvasPropertyFactory
{
    public static void Initilize() => throw new NotImplementedException();
}

/// <summary>Applies, once a late frame, the properties that were marked as changed.</summary>
public static class UiPropertiesUpdate
{
    public static void Update() => throw new NotImplementedException();
}
