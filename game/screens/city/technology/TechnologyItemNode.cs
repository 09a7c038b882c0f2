using Framework.Base;
using Game.Data;

namespace Game.Screens;

/// <summary>A cell of the drawn tree: a technology, or the lines from its parent to the next ones.</summary>
public class TechnologyItemNode : IDataElement<int>
{
    /// <summary>The technology; null in a cell of lines.</summary>
    public TechnologyInfo? TechnologyInfo;

    /// <summary>The parent of the technology; null for the root.</summary>
    public TechnologyInfo? ParentInfo;

    /// <summary>The sides to which lines lead.</summary>
    public bool Left, Right, Up, Down;

    public int Key => TechnologyInfo?.Key ?? -1;

    /// <summary>
    /// Lays the whole tree out, column by column and each from below: technologies in every second one, between them the lines. Places
    /// that stay empty are null.
    /// </summary>
    public static List<TechnologyItemNode?> Arrange(TechnologyTreeDBModelGen table, Func<int, TechnologyInfo> find)
    {
        var height = table.MaxHierarchyNodeCount;
        var slots = table.TechnologyTreeHierarchyIndexDic;
        var places = new TechnologyItemNode?[height * (2 * table.TechnologyTreeHierarchyDic.Count - 3)];
        var root = table.TechnologyTree;
        places[slots[root.Data!.Id]] = new() { TechnologyInfo = find(root.Data.Id), Right = HasFollowers(root) };
        List<Tree<TechnologyTreeEntityGen?>> depth = [root];
        for (var lines = height; depth.Count > 0; lines += 2 * height)
        {
            var next = new List<Tree<TechnologyTreeEntityGen?>>();
            foreach (var node in depth)
            {
                var followers = node.Nodes.Where(follower => follower.Data != null).ToList();
                next.AddRange(followers);
                Connect(node, followers, lines);
            }
            depth = next;
        }
        return [.. places];

        void Connect(Tree<TechnologyTreeEntityGen?> node, List<Tree<TechnologyTreeEntityGen?>> followers, int lines)
        {
            var parent = find(node.Data!.Id);
            var from = slots[node.Data.Id];
            for (var i = 0; i < followers.Count; i++)
            {
                var slot = slots[followers[i].Data!.Id];
                places[lines + height + slot] = new()
                {
                    TechnologyInfo = find(followers[i].Data!.Id),
                    ParentInfo = parent,
                    Left = true,
                    Right = HasFollowers(followers[i]),
                };
                places[lines + slot] = new()
                {
                    ParentInfo = parent,
                    Left = slot == from,
                    Right = true,
                    Up = i < followers.Count - 1,
                    Down = i > 0,
                };
                for (var between = i > 0 ? slots[followers[i - 1].Data!.Id] + 1 : slot; between < slot; between++)
                    places[lines + between] = new() { ParentInfo = parent, Left = between == from, Up = true, Down = true };
            }
        }
    }

    private static bool HasFollowers(Tree<TechnologyTreeEntityGen?> node) => node.Nodes.Exists(follower => follower.Data != null);
}
