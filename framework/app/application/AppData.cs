using Framework.Base;

namespace Framework.App;

/// <summary>What the application is made of, and the domains that it goes through.</summary>
public class AppData : ConfigurableNodeInfo
{
    public string Name = "";

    /// <summary>The phases of the application; each is entered by its name.</summary>
    public AppDomainAsset[] DomainAssets = [];

    /// <summary>The index of the first phase; an index outside the list starts none.</summary>
    public int StartDomain;

    public ConfigurableComponentList components = [];

    /// <summary>The configuration tables. They are made before everything else.</summary>
    public ExcelComponentList excels = [];

    public override IList<IConfigurableComponentWrapper> Components
    {
        get
        {
            var all = new List<IConfigurableComponentWrapper>(excels);
            foreach (var wrapper in components)
            {
                if (!all.Contains(wrapper))
                    all.Add(wrapper);
            }
            return all;
        }
    }
}

public class AppDataAsset : ConfigAsset<AppData>;

/// <summary>What one phase of the application is made of.</summary>
public class AppDomainData : ConfigurableNodeInfo
{
    public string Name = "";
    public ConfigurableComponentList components = [];

    public override IList<IConfigurableComponentWrapper> Components => components;
}

public class AppDomainAsset : ConfigAsset<AppDomainData>;
