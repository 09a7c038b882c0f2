/*
 * Looks up each authored slot as a constant in the nested class of BlackboardSlots that has the
 * name of its scope, and reports numbers that differ.
 */
using Engine.Content;
using Game.Modes;

namespace Tools;

/// <summary>Slots that the game's code writes have the same numbers there as for skills.</summary>
public sealed class WrittenSlots : IContentCheck
{
    public IEnumerable<string> FindProblems(ContentFolder content)
    {
        var path = Path.Combine(content.Root, SlotNames.FileName);
        // Without the file there is nothing to compare. A scope or slot that the code doesn't have
        // gives null and is passed over.
        return from scope in File.Exists(path) ? AuthoredValue.Parse(File.ReadAllBytes(path), SlotNames.FileName).Items : []
               from slot in scope.Items
               let written = typeof(BlackboardSlots).GetNestedType(scope.Name)?.GetField(slot.Name)?.GetRawConstantValue() as int?
               where written != null && written != slot.AsNumber<int>()
               select slot.Error($"the game's code has {written} for this slot").Message;
    }
}
