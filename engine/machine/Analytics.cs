namespace Engine.Machine;

/// <summary>Counts what players do, for those who balance the game.</summary>
public interface IAnalytics
{
    void Start(string applicationKey, string channel);
    void Event(string id);
    void Event(string id, IReadOnlyDictionary<string, string> attributes);
    void SignIn(string profile);
    void SignOff();
}

public static class Analytics
{
    public static IAnalytics Service { get; set; } = new NoAnalytics();
}

/// <summary>Stands in for an analytics service, for which this build has no account: nothing leaves the machine.</summary>
public sealed class NoAnalytics : IAnalytics
{
    public void Start(string applicationKey, string channel) { }
    public void Event(string id) { }
    public void Event(string id, IReadOnlyDictionary<string, string> attributes) { }
    public void SignIn(string profile) { }
    public void SignOff() { }
}
