namespace Engine.Content;

/// <summary>Broken content. The message names the file, the line and the field.</summary>
public sealed class ContentException(string message, Exception? cause = null) : Exception(message, cause);
