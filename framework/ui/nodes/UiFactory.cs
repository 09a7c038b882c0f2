using Framework.Base;

namespace Framework.Ui;

/// <summary>Fills a new node with what belongs to it.</summary>
public interface IUiBuilder
{
    /// <summary>Builds the node and returns whether it can be used.</summary>
    bool Build(UiNode node);
}

/// <summary>Makes the nodes of screens that no pool has ready. All windows share its pool.</summary>
public class UiFactory : IReuseFactory<UiNode, string, object?>
{
    public static UiFactory Instance => Singleton<UiFactory>.Instance;

    public IUiBuilder? Builder { get; set; }

    public UiNode? Create(string key, object? parameter)
    {
        if (Builder == null)
        {
            Log.Fatal("Ui Builder Is Null");
            return null;
        }
        var node = new UiNode(key);
        if (Builder.Build(node))
            return node;
        node.Destroy();
        return null;
    }

    public void Destroy(UiNode role) => role.Destroy();

    public string IdentifyKey(UiNode role) => role.Name;
}

/// <summary>Gives each screen the view and the business that its key provides.</summary>
public class UIBuilder : IUiBuilder
{
    public UIBuilder() => UiFactory.Instance.Builder = this;

    public static void InitializeBuilder() => _ = Singleton<UIBuilder>.Instance;

    public bool Build(UiNode node)
    {
        var key = UIKey.GetKey(node.Name);
        node.Initialize(new UiView_Canvas(key?.View ?? node.Name), key?.BusinessProvider?.Create());
        return true;
    }
}

/// <summary>One window's share in the pool of screens.</summary>
public class UiReuse : IDestroyable
{
    private bool _isSettled;

    public IReuseProxy<UiNode, string, object?> Proxy { get; } = ReuseProxyCreator.Create<UiNode, string, UiFactory, object?>();

    /// <summary>Gives a node back, unless its window is gone: that has given everything back already.</summary>
    public void Recycle(UiNode node)
    {
        if (!_isSettled)
            Proxy.Recycle(node);
    }

    public void Destroy()
    {
        Instantiation.Delete(Proxy);
        _isSettled = true;
    }
}

public interface IUiReuseProvider
{
    UiReuse Reuse { get; }
}
