namespace Vantrel.Core;

/// <summary>Converts arrays to record JSON and back. Such JSON must begin with an object, so an array is stored as {"Items":[…]}.</summary>
public static class JsonHelper
{
    public static string ToJson<T>(T[] array, bool prettyPrint = false) => RecordJson.Write(new Wrapper<T> { Items = array }, prettyPrint);

    /// <summary>Reads an array. Null if the text has no "Items".</summary>
    public static T[]? FromJson<T>(string json) => RecordJson.Read<Wrapper<T>>(json).Items;

    public sealed class Wrapper<T>
    {
        public T[]? Items;
    }
}
