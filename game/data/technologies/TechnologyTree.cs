using Framework.Base;

namespace Game.Data;

/// <summary>A technology of the city.</summary>
public partial class TechnologyTreeEntityGen
{
    /// <summary>The ids of the technologies that follow this one.</summary>
    public List<int> NextLevelTechnologyIds = [];

    /// <summary>The items that the study costs.</summary>
    public List<ItemInfo> StudyUsedItem = [];

    public void Init()
    {
        NextLevelTechnologyIds = Cells.ReadNumbers(NextTechnology);
        NextLevelTechnologyIds.RemoveAll(id => id == 0);
        StudyUsedItem = ItemDBModelGen.ReadResItemByString(ItemList);
    }
}

/// <summary>The tree of technologies, and the grid in which it is shown. Each distance from the root has its own row.</summary>
public partial class TechnologyTreeDBModelGen
{
    public Tree<TechnologyTreeEntityGen?> TechnologyTree = null!;

    public Dictionary<int, Tree<TechnologyTreeEntityGen?>> TechnologyTreeNodeDic = null!;

    /// <summary>The ids of the technologies in each row. The last row is empty.</summary>
    public List<List<int>> TechnologyTreeHierarchyDic = null!;

    /// <summary>The column of each technology.</summary>
    public Dictionary<int, int> TechnologyTreeHierarchyIndexDic = null!;

    /// <summary>The ids of the technologies for each level of the institute.</summary>
    public Dictionary<int, List<int>> TechnologyTreeLevelDic = null!;

    /// <summary>The number of rows down to the last technology for each level of the institute.</summary>
    public Dictionary<int, int> TechnologyTreeLevelHierarchyDic = null!;

    /// <summary>The number of columns.</summary>
    public int MaxHierarchyNodeCount;

    public override void OnStart()
    {
        base.OnStart();
        var root = ReadRecords();
        BuildTree(root);
        ArrangeColumns(root.Id);
    }

    /// <summary>Reads the rows and returns the root, the only technology that follows no other.</summary>
    private TechnologyTreeEntityGen ReadRecords()
    {
        TechnologyTreeLevelDic = new(8);
        TechnologyTreeLevelHierarchyDic = new(8);
        var named = new HashSet<int>();
        foreach (var technology in Values)
        {
            technology.Init();
            if (!TechnologyTreeLevelDic.TryGetValue(technology.InstituteLv, out var ofLevel))
                TechnologyTreeLevelDic.Add(technology.InstituteLv, ofLevel = []);
            ofLevel.Add(technology.Id);
            named.UnionWith(technology.NextLevelTechnologyIds);
        }
        var roots = Values.FindAll(technology => technology.Id > 0 && !named.Contains(technology.Id));
        if (roots.Count == 0)
            throw new InvalidOperationException("Excel表格TechnologyTree没有起始节点，请检查是否存在循环!");
        if (roots.Count == 1)
            return roots[0];
        foreach (var root in roots)
            Log.Error("错误的多个起始Key值{0}", root.Id);
        throw new InvalidOperationException("Excel表格TechnologyTree存在两个或两个以上起始节点!");
    }

    /// <summary>Builds the tree row by row. It stops at a technology that was already found.</summary>
    private void BuildTree(TechnologyTreeEntityGen root)
    {
        TechnologyTree = new(root);
        TechnologyTreeNodeDic = [];
        TechnologyTreeHierarchyDic = [[root.Id]];
        MaxHierarchyNodeCount = 1;
        for (List<Tree<TechnologyTreeEntityGen?>> row = [TechnologyTree], next; row.Count > 0; row = next)
        {
            next = [];
            var ids = new List<int>();
            foreach (var node in row)
            {
                if (node.Data is not { } technology)
                    continue;
                TechnologyTreeLevelHierarchyDic[technology.InstituteLv] = TechnologyTreeHierarchyDic.Count;
                TechnologyTreeNodeDic.Add(technology.Id, node);
                foreach (var id in technology.NextLevelTechnologyIds)
                {
                    var child = new Tree<TechnologyTreeEntityGen?>(GetData(id));
                    node.Add(child);
                    next.Add(child);
                    ids.Add(id);
                }
            }
            MaxHierarchyNodeCount = Math.Max(MaxHierarchyNodeCount, next.Count);
            TechnologyTreeHierarchyDic.Add(ids);
        }
    }

    /// <summary>
    /// Assigns the columns. Children are placed below their parent. If their row is already filled beyond that, the parent is moved with
    /// them, and so is any technology at its new place.
    /// </summary>
    private void ArrangeColumns(int root)
    {
        TechnologyTreeHierarchyIndexDic = new() { [root] = MaxHierarchyNodeCount / 2 };
        for (List<Tree<TechnologyTreeEntityGen?>> row = [TechnologyTree], next; row.Count > 0; row = next)
        {
            next = [];
            var free = 0;
            var taken = new HashSet<int>();
            foreach (var node in row)
            {
                var column = TechnologyTreeHierarchyIndexDic[node.Data!.Id];
                var childColumn = Math.Max(free, column - node.NodeCount + 1);
                if (node.NodeCount > 0)
                    column = Math.Max(column, childColumn);
                while (!taken.Add(column))
                    column++;
                TechnologyTreeHierarchyIndexDic[node.Data.Id] = column;
                foreach (var child in node.Nodes)
                {
                    if (child.Data is { } technology)
                    {
                        TechnologyTreeHierarchyIndexDic.Add(technology.Id, childColumn);
                        next.Add(child);
                    }
                    free = ++childColumn;
                }
            }
            MaxHierarchyNodeCount = Math.Max(MaxHierarchyNodeCount, Math.Max(free, taken.Max() + 1));
        }
    }
}
