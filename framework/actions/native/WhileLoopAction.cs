/*
 * Repeats a group of actions within a single call, as long as a condition doesn't fail. The
 * wrapper lays out one slot for the loop, then the condition, then the enabled actions, and
 * Execute finds them again by the same sums. Nothing is kept between calls, so each call starts at
 * round 0.
 */
using Engine.Content;
using Framework.Base;
using Framework.World;

namespace Framework.Actions;

public enum WhileLoopType { WHILE_DO, DO_WHILE }

/// <summary>Calls its actions again and again in one frame while a condition is met. It succeeds unless an action fails.</summary>
public unsafe struct WhileLoopAction : INativeAction
{
    /// <summary>The limit that stops an endless loop.</summary>
    private const int MostRounds = 10_000;

    public WhileLoopType Type;

    /// <summary>The number of the actions, which follow the condition.</summary>
    public int Nodes;

    public readonly NativeActionNodeReturn Execute(in NativeActionCall call)
    {
        var condition = call.Action + 1;
        for (var round = 0; round < MostRounds; round++)
        {
            // DO_WHILE skips the question in round 0 only, so its actions run once even if the
            // condition fails from the start.
            var isAsked = round > 0 || Type == WhileLoopType.WHILE_DO;
            if (isAsked && call.Invoke(condition, call.Intent) == NativeActionNodeReturn.Failed)
                return NativeActionNodeReturn.Succeed;
            if (NativeContainer.InvokeAll(call, condition + condition->Header.NodeMemory, Nodes) == NativeActionNodeReturn.Failed)
                return NativeActionNodeReturn.Failed;
            if (call.Track->Exited)
                return NativeActionNodeReturn.Succeed;
        }
        throw new InvalidOperationException($"The condition of a loop still holds after {MostRounds} rounds.");
    }
}

public unsafe class WhileLoopActionWrapper : NativeInstantWrapper, IAssetCollector
{
    public WhileLoopType Type;
    public INativeActionWrapper? Condition;
    public NativeActionList Bodies = [];

    /// <summary>
    /// CreateNative relies on this check when it uses Condition without testing for null.
    /// </summary>
    public override bool Enabled => m_Enabled && Bodies.Count > 0 && Condition != null;

    public override void CreateNative(NativeAction* action, NativeActionCreateEssential essential)
    {
        essential.CheckRoom(action, 1);
        // A disabled condition is written too, since Execute takes whatever follows the loop's
        // slot as the condition.
        var (condition, _) = NativeActionHelper.CreateAll([Condition!], action + 1, essential, alsoDisabled: true);
        // Slots and count differ when an action is larger than one slot. With a condition of 2
        // slots and three actions in 5, the actions start at action + 3, Nodes is 3 and the header
        // reports 8.
        var (slots, count) = NativeActionHelper.CreateAll(Bodies, action + 1 + condition, essential);
        *action->Body<WhileLoopAction>() = new() { Type = Type, Nodes = count };
        NativeActionEntry<WhileLoopAction>.WriteHeader(action, 1 + condition + slots, this, 0, essential.Tick);
    }

    public void CollectAssets(List<AssetReference> assets)
    {
        (Condition as IAssetCollector)?.CollectAssets(assets);
        Bodies.CollectAssets(assets);
    }
}
