using Engine.Maths;
using Engine.Objects;
using Framework.Assets;
using Framework.Base;

namespace Game.Data;

/// <summary>A row of a table.</summary>
public abstract class GenDataTableEntityBase : IDataElement<int>
{
    public abstract int Key { get; }

    /// <summary>The key of a row that is identified by a text. It is the same on every machine.</summary>
    public static int KeyOf(string name) => DeterministicRandom.Hash(name);
}

/// <summary>A table with its rows by key. It is loaded with its node and doesn't change later.</summary>
public abstract class GenDataTableDBModelBase<TData> : DataManager<int, TData>, IConfigurableComponent where TData : GenDataTableEntityBase
{
    /// <summary>The address of the table.</summary>
    public abstract string DataTableName { get; }

    /// <summary>All rows, in their order.</summary>
    public List<TData> Values => GetAll();

    /// <summary>The row with this key, or null.</summary>
    public TData? GetData(int key) => this[key];

    public override void OnAsyncLoad(IAsyncGroup group)
    {
        base.OnAsyncLoad(group);
        ResManager.Instance.GetResAsync<TextAsset>(DataTableName).Then(request =>
        {
            if (request.GetResult() is not { } asset)
                return;
            using var stream = new M_MemoryStream(asset.Bytes);
            LoadList(stream);
        }).Join(group);
    }

    public void LoadList(M_MemoryStream stream)
    {
        var count = stream.ReadInt();
        stream.ReadInt();
        for (var row = 0; row < count; row++)
        {
            var isPastTheEnd = stream.Position >= stream.Length;
            Update(ReadRow(stream), false);
            // A damaged count may be in the billions, and all further rows would be the same empty one.
            if (isPastTheEnd)
                break;
        }
    }

    protected abstract TData ReadRow(M_MemoryStream stream);
}
