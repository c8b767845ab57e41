namespace Vantrel.Core;

// Free values, for screens and scripts that have something small to remember.
public sealed partial class CommonDataManager
{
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

    /// <summary>A new property is saved. A changed one is not until somebody saves: some of them change every frame.</summary>
    public void SetPropertyValue<T>(string group, string key, T value)
    {
        if (Find<T>(group, key) is { } property)
        {
            property.value = value;
            return;
        }

        GetCustomProperties<T>().Add(new CommonData.CustomProperty<T> { group = group, key = key, value = value });
        SaveStorage();
    }

    public void ClearProperties()
    {
        CommonData data = _file.Record;
        data.customNumberProperties.Clear();
        data.customIntProperties.Clear();
        data.customStringProperties.Clear();
        data.customBooleanProperties.Clear();
        data.customStringArrayProperties.Clear();
    }

    private CommonData.CustomProperty<T>? Find<T>(string group, string key) =>
        GetCustomProperties<T>().Find(property => property.group == group && property.key == key);
}
