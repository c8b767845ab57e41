using System.Formats.Nrbf;
using System.Runtime.Serialization;
using System.Text;

namespace Vantrel.Core.AssetSystem;

/// <summary>
/// Format of the cache: a graph of records after [MS-NRBF]. Reading only takes values out of records: no class is instantiated because a
/// file names it.
/// </summary>
internal static class VehicleInfoCacheFormat
{
    private const string Library = "Vantrel.Game", RootType = "Vantrel.Core.VehicleInfoCache", EntryType = RootType + "+FileMd5";
    private const string ListType = $"System.Collections.Generic.List`1[[{EntryType}, {Library}]]";
    private const int RootId = 1, LibraryId = 2, ListId = 3, ArrayId = 4, FirstEntryId = 5;

    /// <summary>Limit for the number of entries, since a damaged file can claim any.</summary>
    private const int MaxEntries = 100_000;

    private static readonly string[] EntryMembers = ["src", "md5", "vehicleInfo"];

    private enum MemberKind : byte { Primitive = 0, String = 1, SystemClass = 3, Class = 4 }

    public static VehicleInfoCache Read(Stream stream)
    {
        ClassRecord root = NrbfDecoder.DecodeClassRecord(stream);
        if (root.TypeName.FullName != RootType || root.GetClassRecord("fileMd5") is not { } list
            || list.GetArrayRecord("_items") is not SZArrayRecord<SerializationRecord> { Length: <= MaxEntries } items)
            throw new SerializationException("It is no cache of vehicles.");

        return new VehicleInfoCache
        {
            fileMd5 = [.. items.GetArray().Take(list.GetInt32("_size")).OfType<ClassRecord>().Select(static entry =>
                new VehicleInfoCache.FileMd5 { src = entry.GetString("src"), md5 = entry.GetString("md5"), vehicleInfo = entry.GetString("vehicleInfo") })]
        };
    }

    public static void Write(VehicleInfoCache cache, Stream stream)
    {
        using var writer = new BinaryWriter(stream, Encoding.UTF8, leaveOpen: true);
        int count = cache.fileMd5.Count;

        // The header: id of the root object, -1 since there are no headers of a remote call, then version 1.0.
        Begin(writer, SerializationRecordType.SerializedStreamHeader, RootId, -1, 1, 0);
        Begin(writer, SerializationRecordType.BinaryLibrary, LibraryId);
        writer.Write(Library);

        BeginClass(writer, SerializationRecordType.ClassWithMembersAndTypes, RootId, RootType, ["fileMd5"], [MemberKind.SystemClass]);
        writer.Write(ListType);
        writer.Write(LibraryId);
        Begin(writer, SerializationRecordType.MemberReference, ListId);
        WriteList(writer, count);

        int nextId = FirstEntryId + count;
        foreach ((int index, VehicleInfoCache.FileMd5 entry) in cache.fileMd5.Index())
        {
            BeginClass(writer, SerializationRecordType.ClassWithMembersAndTypes, FirstEntryId + index, EntryType, EntryMembers, [MemberKind.String, MemberKind.String, MemberKind.String]);
            writer.Write(LibraryId);
            foreach (string? text in new[] { entry.src, entry.md5, entry.vehicleInfo })
                WriteText(writer, text, nextId++);
        }

        Begin(writer, SerializationRecordType.MessageEnd);
    }

    private static void WriteList(BinaryWriter writer, int count)
    {
        const byte int32 = 8, singleArray = 0;
        BeginClass(writer, SerializationRecordType.SystemClassWithMembersAndTypes, ListId, ListType, ["_items", "_size", "_version"], [MemberKind.Class, MemberKind.Primitive, MemberKind.Primitive]);
        writer.Write(EntryType + "[]");
        writer.Write(LibraryId);
        writer.Write([int32, int32]);
        Begin(writer, SerializationRecordType.MemberReference, ArrayId);
        writer.Write(count);
        writer.Write(0);

        Begin(writer, SerializationRecordType.BinaryArray, ArrayId);
        writer.Write(singleArray);
        writer.Write(1);
        writer.Write(count);
        writer.Write((byte)MemberKind.Class);
        writer.Write(EntryType);
        writer.Write(LibraryId);
        for (int i = 0; i < count; i++)
            Begin(writer, SerializationRecordType.MemberReference, FirstEntryId + i);
    }

    private static void WriteText(BinaryWriter writer, string? text, int id)
    {
        if (text is null)
        {
            Begin(writer, SerializationRecordType.ObjectNull);
            return;
        }

        Begin(writer, SerializationRecordType.BinaryObjectString, id);
        writer.Write(text);
    }

    private static void BeginClass(BinaryWriter writer, SerializationRecordType type, int id, string name, string[] members, MemberKind[] kinds)
    {
        Begin(writer, type, id);
        writer.Write(name);
        writer.Write(members.Length);
        Array.ForEach(members, writer.Write);
        Array.ForEach(kinds, kind => writer.Write((byte)kind));
    }

    private static void Begin(BinaryWriter writer, SerializationRecordType type, params ReadOnlySpan<int> numbers)
    {
        writer.Write((byte)type);
        foreach (int number in numbers)
            writer.Write(number);
    }
}
