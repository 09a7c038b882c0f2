using Engine.Content;
using Framework.Actions;
using Framework.Assets;

namespace Tools;

/// <summary>Finds all that an action does, also by the groups of actions that it calls. The configs must be loaded.</summary>
internal sealed class CalledActions
{
    private readonly Dictionary<object, AuthoredValue> _places = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<AuthoredValue, object> _records = [];

    public CalledActions(ContentFolder content)
    {
        foreach (var (record, place) in content.Records)
            (_places[record], _records[place]) = (place, record);
    }

    public AuthoredValue PlaceOf(object record) => _places[record];

    /// <summary>The record itself, those inside it, and those of the groups that it calls.</summary>
    public IEnumerable<object> In(object record) => In(_places[record]);

    private IEnumerable<object> In(AuthoredValue place)
    {
        var record = _records.GetValueOrDefault(place);
        if (record != null)
            yield return record;
        var group = (record as SkillGroupActionRefWrapper)?.Asset.GetAssetIdentity() ?? 0;
        var called = ConfigsManager.Instance.Read<SkillActionGroupData>(group);
        foreach (var inner in called == null ? place.Items : _places[called].Items)
        {
            foreach (var found in In(inner))
                yield return found;
        }
    }
}
