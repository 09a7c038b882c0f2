namespace Engine.Window;

/// <summary>Something that the machine lacks, said in one sentence that a player can act on.</summary>
public sealed class PlatformException(string message) : Exception(message);
