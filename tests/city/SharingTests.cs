/*
 * Guards the prepared asset files that the games of one process share. It plays a whole game,
 * hashes each prepared file, plays the same game again and compares the hashes. Hash walks by
 * reflection through the fields and array items below an object, so a change deep inside a file
 * shows as well.
 */
using System.Reflection;
using System.Runtime.InteropServices;
using Game.Data;

namespace Game.Tests;

/// <summary>All journeys of a process make their assets of the same prepared files. What one wrote there, the next would find.</summary>
public sealed class SharingTests
{
    [Fact]
    public void What_one_game_does_to_its_assets_no_other_sees()
    {
        PlayGame();
        // The hashes are plain numbers taken before the second game starts, so that game can't
        // alter them. They are compared only within this process, as HashCode uses another seed in
        // the next one.
        var before = Journey.Prepared.ToDictionary(file => file.Key, file => Hash(file.Value));
        PlayGame();
        Assert.NotEmpty(before);
        Assert.All(before, file => Assert.Equal(file.Value, Hash(Journey.Prepared[file.Key])));
    }

    private static void PlayGame()
    {
        using var city = new City();
        city.Play(20);
        city.EnterFight(LevelDataManger.FirstLevel);
        City.Wait(20 * 60);
        city.LeaveFight();
        Assert.Empty(city.Errors);
    }

    /// <summary>The hash of all values that can be reached from an object.</summary>
    private static int Hash(object root)
    {
        var hash = new HashCode();
        // Compared by reference, so that cycles end while two equal but separate objects are both
        // walked.
        var seen = new HashSet<object>(ReferenceEqualityComparer.Instance);
        Add(root);
        return hash.ToHashCode();

        void Add(object? thing)
        {
            switch (thing)
            {
                case null or string or Enum:
                case not null when thing.GetType().IsPrimitive:
                    hash.Add(thing);
                    return;
                case MemberInfo or Delegate:
                    return;
                // A sound, whose samples are only complete afterwards.
                case Lazy<Task> work:
                    work.Value.Wait(TimeSpan.FromMinutes(1));
                    return;
                case byte[] bytes:
                    hash.AddBytes(bytes);
                    return;
                case short[] samples:
                    hash.AddBytes(MemoryMarshal.AsBytes<short>(samples));
                    return;
            }
            // Boxed values are left out of the set, as each GetValue makes a new box that would
            // never be found again.
            if (!thing.GetType().IsValueType && !seen.Add(thing))
                return;
            if (thing is Array items)
            {
                foreach (var item in items)
                    Add(item);
                return;
            }
            // Reflection doesn't return the private fields of base types, so the walk asks type by
            // type up to object.
            for (var type = thing.GetType(); type != null; type = type.BaseType)
            {
                foreach (var field in type.GetFields(
                    BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
                    Add(field.GetValue(thing));
            }
        }
    }
}
