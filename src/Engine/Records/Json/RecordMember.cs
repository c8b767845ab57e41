using System.Collections.Concurrent;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>A stored field with its JSON name and converter cached: profiles have thousands of values.</summary>
internal sealed class RecordMember(StoredField stored, int index)
{
    private static readonly ConcurrentDictionary<Type, RecordMember[]> Tables = new();

    private readonly bool _isLeftOutIfNull = stored.Member.IsDefined(typeof(LeftOutIfNullAttribute), inherit: false);
    private ValueConverter? _form;

    public StoredField Field => stored;
    public JsonEncodedText Name { get; } = JsonEncodedText.Encode(stored.Name);

    /// <summary>The converter of the field. Found on first use, since a record may hold others of its own class.</summary>
    public ValueConverter Form => _form ??= ValueConverter.Of(stored.Type);

    public bool IsLeftOut(object? value) => value is null && _isLeftOutIfNull;

    public static RecordMember[] Of(Type type) =>
        Tables.GetOrAdd(type, static type => [.. StoredFields.Of(type).All.Select(static (field, index) => new RecordMember(field, index))]);

    /// <summary>
    /// The field that a text names. Most texts name the fields in the order of their declaration, so the one after the last is tried first.
    /// </summary>
    public static RecordMember? Find(RecordMember[] members, RecordMember? last, JsonProperty named, Type type)
    {
        int next = last is null ? 0 : last.Index + 1;
        if (next < members.Length && named.NameEquals(members[next].Name.EncodedUtf8Bytes))
            return members[next];
        return StoredFields.Of(type).Find(named.Name) is { } field ? Array.Find(members, member => member.Field == field) : null;
    }

    private int Index => index;
}
