using System.Runtime.CompilerServices;

namespace Framework.World;

/// <summary>
/// Links nodes into two trees: parents with their children, and groups with their members. Each list begins with its newest entry. Links
/// change only on the main thread, while no job uses the nodes. The versions grow when a list changes.
/// </summary>
public unsafe partial struct EntityNode
{
    private EntityNode* Address => (EntityNode*)Unsafe.AsPointer(ref this);

    /// <summary>Makes the node a child of this one.</summary>
    public void Add(EntityNode* node, bool updateVersion)
    {
        if (node->PrevSibling.NotNull || node->NextSibling.NotNull || node->Parent.NotNull)
            throw new Exception($"结点{node->Entity}已经被加入到Parent{node->Parent}");
        var head = ChildRoot.By(node, safety: false);
        if (head != null)
            head->PrevSibling = node;
        node->NextSibling = ChildRoot;
        node->Parent = Entity;
        ChildRoot = node;
        if (updateVersion)
            Interlocked.Increment(ref InventoryVersion);
    }

    /// <summary>Removes a child from the list. The child's own links stay: children are removed only to be cleared.</summary>
    public void Remove(EntityNode* node, bool updateVersion)
    {
        if (updateVersion)
            Interlocked.Increment(ref InventoryVersion);
        var next = node->NextSibling.By(node, safety: false);
        if (ChildRoot == node->Entity)
        {
            ChildRoot = node->NextSibling;
            if (next != null)
                next->PrevSibling = EntityAbbr.Null;
            return;
        }
        var previous = node->PrevSibling.By(node, safety: false);
        if (previous != null)
            previous->NextSibling = node->NextSibling;
        if (next != null)
            next->PrevSibling = node->PrevSibling;
    }

    /// <summary>Makes the node a member of this group.</summary>
    public void AddMember(EntityNode* node, bool updateVersion)
    {
        if (node->PrevMate.NotNull || node->NextMate.NotNull || node->Group.NotNull)
            throw new Exception($"结点{node->Entity}已经被加入到Group{node->Group}");
        var head = MemberRoot.By(node, safety: false);
        if (head != null)
            head->PrevMate = node;
        node->NextMate = MemberRoot;
        node->Group = Entity;
        MemberRoot = node;
        if (updateVersion)
            Interlocked.Increment(ref MemberVersion);
    }

    /// <inheritdoc cref="Remove"/>
    public void RemoveMember(EntityNode* node, bool updateVersion)
    {
        if (updateVersion)
            Interlocked.Increment(ref MemberVersion);
        var next = node->NextMate.By(node, safety: false);
        if (MemberRoot == node->Entity)
        {
            MemberRoot = node->NextMate;
            if (next != null)
                next->PrevMate = EntityAbbr.Null;
            return;
        }
        var previous = node->PrevMate.By(node, safety: false);
        if (previous != null)
            previous->NextMate = node->NextMate;
        if (next != null)
            next->PrevMate = node->PrevMate;
    }

    /// <summary>The node's children, the newest first: <c>foreach (EntityNode* child in node->Children)</c>.</summary>
    public EntityNodeWalk Children => new(Address, ChildRoot, areMembers: false);

    /// <summary>The node's members, the newest first.</summary>
    public EntityNodeWalk Members => new(Address, MemberRoot, areMembers: true);

    /// <summary>The children that pass the filter, the newest first. A null or disposed node has none.</summary>
    public static List<EntityAbbr> GetChildrenByFilter(EntityNode* node, EntityClassifyFilter filter) =>
        GetByFilter(node, filter, areMembers: false);

    /// <inheritdoc cref="GetChildrenByFilter"/>
    public static List<EntityAbbr> GetMemberByFilter(EntityNode* node, EntityClassifyFilter filter) =>
        GetByFilter(node, filter, areMembers: true);

    public static EntityAbbr GetFirstFilterChild(EntityNode* node, EntityClassifyFilter filter) =>
        GetFirst(node, filter, areMembers: false);

    public static EntityAbbr GetFirstFilterMember(EntityNode* node, EntityClassifyFilter filter) =>
        GetFirst(node, filter, areMembers: true);

    private static List<EntityAbbr> GetByFilter(EntityNode* node, EntityClassifyFilter filter, bool areMembers)
    {
        var found = new List<EntityAbbr>();
        foreach (EntityNode* one in Walk(node, areMembers))
        {
            if (filter.Have(one->Classify))
                found.Add(one);
        }
        return found;
    }

    private static EntityAbbr GetFirst(EntityNode* node, EntityClassifyFilter filter, bool areMembers)
    {
        foreach (EntityNode* one in Walk(node, areMembers))
        {
            if (filter.Have(one->Classify))
                return one;
        }
        return EntityAbbr.Null;
    }

    private static EntityNodeWalk Walk(EntityNode* node, bool areMembers)
    {
        if (node == null || node->Disposed)
            return default;
        return areMembers ? node->Members : node->Children;
    }
}

/// <summary>Enumerates a list of nodes. Throws at a link that leads to the wrong entity.</summary>
public unsafe struct EntityNodeWalk(EntityNode* owner, EntityAbbr first, bool areMembers)
{
    private EntityNode* _from = owner;
    private EntityAbbr _next = first;

    public readonly EntityNode* Current => _from;

    public readonly EntityNodeWalk GetEnumerator() => this;

    public bool MoveNext()
    {
        var next = _next.By(_from, safety: false);
        if (next == null)
            return false;
        _from = next;
        _next = areMembers ? next->NextMate : next->NextSibling;
        return true;
    }
}
