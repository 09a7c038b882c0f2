namespace Framework.Ai;

/// <summary>The base of the tasks that this program brings along.</summary>
public abstract class MonoBehaviorNode : BehaviorTask;
