namespace Framework.Base;

/// <summary>A node of a tree of values; the root stands for the tree.</summary>
public class Tree<T>(T data)
{
    public Tree() : this(default!) { }

    public T Data { get; set; } = data;

    /// <summary>The node that adopted this one last.</summary>
    public Tree<T>? Parent { get; private set; }

    public List<Tree<T>> Nodes { get; } = [];

    public int NodeCount => Nodes.Count;

    /// <summary>Adds a child, once. A former parent keeps it in its own list, too.</summary>
    public void Add(Tree<T> node)
    {
        if (Nodes.Contains(node))
            return;
        Nodes.Add(node);
        node.Parent = this;
    }

    public void Add(IReadOnlyList<Tree<T>> nodes)
    {
        foreach (var node in nodes)
            Add(node);
    }

    public void Add(T data) => Add(new Tree<T>(data));

    public void Add(IReadOnlyList<T> datas)
    {
        foreach (var data in datas)
            Add(data);
    }

    public void Remove(Tree<T> node) => Nodes.Remove(node);

    /// <summary>Removes the first child with this value.</summary>
    public void Remove(T data)
    {
        var index = Nodes.FindIndex(node => EqualityComparer<T>.Default.Equals(node.Data, data));
        if (index >= 0)
            Nodes.RemoveAt(index);
    }
}
