namespace Vantrel.Core;

/// <summary>Icon sets for shells and skills. The player chooses the set for shells.</summary>
public sealed class GameIconManager : IManager<GameIconManager>
{
    private readonly List<BulletIconData> _values = [];
    private readonly Dictionary<string, Texture?> _skillIconMap = [];
    private BulletIconData? _defaultBulletIconData;

    /// <summary>All icon sets, sorted by <see cref="BulletIconData.order"/>.</summary>
    public List<BulletIconData> GetBulletIconDataList() => _values;

    /// <summary>The chosen set, or else the default one. Null if there is neither, or the player has chosen the old icons.</summary>
    public BulletIconData? GetBulletIconData()
    {
        MiscSetting setting = CommonDataManager.Instance.GetMiscSetting();
        return _values.Count > 0 && setting.newBulletIcon.ToBool()
            ? _values.Find(set => set.guid == setting.bulletIconDataGuid) ?? _defaultBulletIconData
            : null;
    }

    public Texture? GetSkillIcon(string guid) => _skillIconMap.GetValueOrDefault(guid);

    public void RemoveBulletIconData(BulletIconData value)
    {
        _values.Remove(value);
        if (_defaultBulletIconData == value)
            _defaultBulletIconData = _values.Find(static other => other.isDefault);
    }

    public void AddBulletIconData(BulletIconData value)
    {
        int index = _values.FindIndex(known => known.order > value.order);
        _values.Insert(index < 0 ? _values.Count : index, value);
        if (value.isDefault)
            _defaultBulletIconData = value;
        foreach (SkillIcon skill in value.skillIcons)
            _skillIconMap[skill.guid] = skill.icon;
    }
}
