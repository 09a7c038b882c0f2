namespace Engine.Sound;

/// <summary>What a voice plays. Only the mixing thread reads it.</summary>
internal interface ISamples
{
    /// <summary>
    /// This many samples of each channel from one on, channel beside channel; fewer before the end. None as long as they aren't decoded.
    /// </summary>
    ReadOnlySpan<short> Read(int from, int count);
}
