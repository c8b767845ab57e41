using System.Globalization;

namespace Vantrel.Core;

/// <summary>
/// Named presets for the settings of a mode. The mode lists its settings, and reads and writes
/// them in the group that <see cref="ResolveGroup"/> returns for the active preset.
/// </summary>
/// <param name="metaGroup">Profile group with the list of presets. It ends in "_presets".</param>
/// <param name="defaultName">Name of the first preset.</param>
/// <param name="configKeys">All settings of the mode. A setting that is missing here is lost when the player makes a new preset.</param>
public sealed class BattlePresetHelper(string metaGroup, string defaultName, BattlePresetHelper.ConfigKey[] configKeys, string modeName)
{
    private const string IdsKey = "Ids", NextIdKey = "NextId", ActiveIdKey = "ActiveId", SetMark = "__";

    private readonly List<int> _presetIds = [];
    private int _activeId;
    private int _nextId;

    public string ModeName => modeName;

    /// <summary>True if a group of the profile belongs to the presets of any mode.</summary>
    public static bool IsPresetGroup(string group) => group.EndsWith("_presets", StringComparison.Ordinal) || group.Contains(SetMark, StringComparison.Ordinal);

    /// <summary>Reads the player's presets. There is always at least one.</summary>
    public void Load()
    {
        _presetIds.Clear();
        foreach (string id in StorageAPI.GetStringArrayValue(metaGroup, IdsKey, []))
        {
            if (int.TryParse(id, NumberStyles.Integer, CultureInfo.InvariantCulture, out int number))
                _presetIds.Add(number);
        }

        _nextId = (int)StorageAPI.GetNumberValue(metaGroup, NextIdKey, 0);
        _activeId = (int)StorageAPI.GetNumberValue(metaGroup, ActiveIdKey, -1);
        if (_presetIds.Count == 0)
            Create(defaultName, static group => group);
        else if (!_presetIds.Contains(_activeId))
            _activeId = _presetIds[0];
    }

    /// <summary>Profile group in which the active preset stores the settings that belong to this group of the mode.</summary>
    public string ResolveGroup(string baseGroup) => GroupOf(baseGroup, _activeId);

    public int GetPresetCount() => _presetIds.Count;
    public int GetActiveIndex() => _presetIds.IndexOf(_activeId);

    public void SetActiveIndex(int index)
    {
        if (!IsPreset(index))
            return;

        _activeId = _presetIds[index];
        SaveMeta();
    }

    public string GetPresetName(int index) => IsPreset(index) ? StorageAPI.GetStringValue(metaGroup, NameKey(_presetIds[index]), "Preset") : "";
    public string GetPresetDescription(int index) => IsPreset(index) ? StorageAPI.GetStringValue(metaGroup, DescriptionKey(_presetIds[index]), "") : "";

    public void RenamePreset(int index, string name) => Describe(index, NameKey, name);
    public void SetPresetDescription(int index, string description) => Describe(index, DescriptionKey, description);

    /// <summary>Copies the active preset and activates the copy.</summary>
    public void CreatePreset(string name)
    {
        int from = _activeId;
        Create(name, group => GroupOf(group, from));
    }

    /// <summary>Deletes a preset, unless it is the only one.</summary>
    public bool DeletePreset(int index)
    {
        if (_presetIds.Count <= 1 || !IsPreset(index))
            return false;

        int id = _presetIds[index];
        _presetIds.RemoveAt(index);
        if (id == _activeId)
            _activeId = _presetIds[0];
        SaveMeta();
        return true;
    }

    /// <param name="sourceOf">Gets a group of the mode, and returns the profile group from which its settings are copied.</param>
    private void Create(string name, Func<string, string> sourceOf)
    {
        int id = _nextId++;
        foreach (ConfigKey setting in configKeys)
        {
            string from = sourceOf(setting.Group), to = GroupOf(setting.Group, id);
            if (setting.Type == ConfigKey.ValueType.Number)
                StorageAPI.SetNumberValue(to, setting.Key, StorageAPI.GetNumberValue(from, setting.Key, setting.DefaultNum));
            else
                StorageAPI.SetStringValue(to, setting.Key, StorageAPI.GetStringValue(from, setting.Key, setting.DefaultStr));
        }

        _presetIds.Add(id);
        _activeId = id;
        StorageAPI.SetStringValue(metaGroup, NameKey(id), name);
        SaveMeta();
    }

    private void Describe(int index, Func<int, string> keyOf, string text)
    {
        if (!IsPreset(index))
            return;

        StorageAPI.SetStringValue(metaGroup, keyOf(_presetIds[index]), text);
        StorageAPI.SaveStorage();
    }

    private void SaveMeta()
    {
        StorageAPI.SetStringArrayValue(metaGroup, IdsKey, [.. _presetIds.Select(static id => id.ToString(CultureInfo.InvariantCulture))]);
        StorageAPI.SetNumberValue(metaGroup, ActiveIdKey, _activeId);
        StorageAPI.SetNumberValue(metaGroup, NextIdKey, _nextId);
        StorageAPI.SaveStorage();
    }

    private bool IsPreset(int index) => index >= 0 && index < _presetIds.Count;

    private static string GroupOf(string baseGroup, int id) => string.Create(CultureInfo.InvariantCulture, $"{baseGroup}{SetMark}{id}");
    private static string NameKey(int id) => string.Create(CultureInfo.InvariantCulture, $"Name_{id}");
    private static string DescriptionKey(int id) => string.Create(CultureInfo.InvariantCulture, $"Desc_{id}");

    /// <summary>One setting of a mode.</summary>
    public readonly record struct ConfigKey(string Group, string Key, ConfigKey.ValueType Type, float DefaultNum, string DefaultStr)
    {
        public enum ValueType { Number = 0, String = 1 }

        public static ConfigKey Num(string group, string key, float defaultValue) => new(group, key, ValueType.Number, defaultValue, "");
        public static ConfigKey Str(string group, string key, string defaultValue) => new(group, key, ValueType.String, 0, defaultValue);
    }
}
