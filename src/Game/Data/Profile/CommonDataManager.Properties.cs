namespace Vantrel.Core;

// Custom values of screens and scripts.
public sealed partial class CommonDataManager
{
    /// <summary>
    /// Maximum length of all values of a mod, and the length that each value counts in addition to its text. In characters. The limit is
    /// needed because the profile is read at each start and written at each save, with the values of all mods.
    /// </summary>
    private const int MaxLettersPerMod = 1 << 20, LettersPerValue = 50;

    /// <summary>All values of one type: float, int, string, bool or string[].</summary>
    public List<CommonData.CustomProperty<T>> GetCustomProperties<T>()
    {
        CommonData data = _file.Record;
        object list = default(T) switch
        {
            float => data.customNumberProperties,
            int => data.customIntProperties,
            bool => data.customBooleanProperties,
            _ when typeof(T) == typeof(string) => data.customStringProperties,
            _ when typeof(T) == typeof(string[]) => data.customStringArrayProperties,
            _ => throw new ArgumentException($"Unsupported data type: {typeof(T).Name}")
        };
        return (List<CommonData.CustomProperty<T>>)list;
    }

    public T GetPropertyValue<T>(string group, string key, T defaultValue) =>
        Find<T>(group, key) is { } property ? property.value : defaultValue;

    /// <summary>Saves the profile if the property is new. If only the value has changed, the caller has to save.</summary>
    /// <exception cref="LuaException">The mod that calls this has reached its limit of stored values.</exception>
    public void SetPropertyValue<T>(string group, string key, T value)
    {
        CommonData.CustomProperty<T>? known = Find<T>(group, key);
        CommonData.CustomProperty<T> property = known ?? new CommonData.CustomProperty<T> { group = group, key = key };
        string? mod = LuaOwner.Current?.Mod;
        if (mod is not null)
            CheckRoom(mod, LengthOf(group, key, value) - (property.mod == mod ? LengthOf(group, key, property.value) : 0));

        (property.value, property.mod) = (value, mod);
        if (known is not null)
            return;

        GetCustomProperties<T>().Add(property);
        SaveStorage();
    }

    /// <summary>Deletes stored values: for a script those of its own mod, otherwise those that belong to no mod.</summary>
    public void ClearProperties() => ClearProperties(static _ => false);

    /// <summary>Clears the values of all groups for which <paramref name="isGroupStaying"/> returns false. Values of other mods stay.</summary>
    [NotForLua]
    public void ClearProperties(Predicate<string> isGroupStaying)
    {
        string? mod = LuaOwner.Current?.Mod;
        Clear<float>();
        Clear<int>();
        Clear<string>();
        Clear<bool>();
        Clear<string[]>();

        void Clear<T>() => GetCustomProperties<T>().RemoveAll(property => property.mod == mod && !isGroupStaying(property.group));
    }

    /// <summary>
    /// The mod that owns values of the group; null if there is none. Also null for values from before owners were recorded: their mod must
    /// still be able to use them.
    /// </summary>
    internal string? FindOwner(string group)
    {
        return Ask<float>() ?? Ask<int>() ?? Ask<string>() ?? Ask<bool>() ?? Ask<string[]>();

        string? Ask<T>() => GetCustomProperties<T>().Find(property => property.group == group && property.mod is not null)?.mod;
    }

    /// <summary>Clears the owner of values whose mod is missing. The next script that writes to the group owns it.</summary>
    /// <param name="isThere">Whether a mod of this name exists.</param>
    internal void ReleaseOrphans(Predicate<string> isThere)
    {
        Forget<float>();
        Forget<int>();
        Forget<string>();
        Forget<bool>();
        Forget<string[]>();

        void Forget<T>()
        {
            foreach (CommonData.CustomProperty<T> property in GetCustomProperties<T>())
            {
                if (property.mod is { } owner && !isThere(owner))
                    property.mod = null;
            }
        }
    }

    private void CheckRoom(string mod, int growth)
    {
        if (growth > 0 && Count<float>() + Count<int>() + Count<string>() + Count<bool>() + Count<string[]>() + growth > MaxLettersPerMod)
            throw new LuaException($"{mod} keeps too much in the player's profile: the limit is {MaxLettersPerMod} letters");

        int Count<T>() => GetCustomProperties<T>().Sum(property => property.mod == mod ? LengthOf(property.group, property.key, property.value) : 0);
    }

    private static int LengthOf<T>(string group, string key, T value) => LettersPerValue + group.Length + key.Length + value switch
    {
        string text => text.Length,
        string[] texts => texts.Sum(static text => LettersPerValue + text.Length),
        _ => 0
    };

    private CommonData.CustomProperty<T>? Find<T>(string group, string key) =>
        GetCustomProperties<T>().Find(property => property.group == group && property.key == key);
}
