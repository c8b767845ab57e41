using System.Buffers.Binary;
using System.Runtime.InteropServices;
using System.Text;
using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Removes the metadata of the photos in a model, such as the place where they were taken.</summary>
public static class GlbPhotos
{
    private delegate void Edit(Span<byte> content);

    /// <summary>Changes only bytes within the images. All lengths and offsets in the model stay as they are.</summary>
    /// <param name="glb">The file. If it cannot be read, nothing is changed.</param>
    public static void RemoveMetadata(byte[] glb)
    {
        Span<byte> text = ChunkOf(glb, GlbFile.JsonChunk);
        text = text[Math.Max(text.IndexOf((byte)'{'), 0)..];
        try
        {
            // Read one value and not the whole chunk, which some programs fill up with zeros.
            var reader = new Utf8JsonReader(text);
            using JsonDocument json = JsonDocument.ParseValue(ref reader);
            RemoveMetadata(json.RootElement, text, ChunkOf(glb, GlbFile.BinaryChunk));
        }
        catch (Exception e) when (e is JsonException or InvalidOperationException)
        {
            // The import that follows refuses the file, too.
        }
    }

    private static void RemoveMetadata(JsonElement gltf, Span<byte> text, Span<byte> binary)
    {
        JsonElement[] images = ItemsOf(gltf, "images"), views = ItemsOf(gltf, "bufferViews"), buffers = ItemsOf(gltf, "buffers");
        foreach (JsonElement image in images)
        {
            if (image.TryGetProperty("uri", out JsonElement uri))
                EditDataUri(gltf, uri, text, static content => PhotoMetadata.RemoveInPlace(content));
        }

        // Several images can share a view. One that also has geometry stays as it is, since everything behind the picture would be cleared.
        IEnumerable<int> used = images.Select(static image => NumberOf(image, "bufferView", missing: -1)).Where(view => (uint)view < (uint)views.Length)
            .Except(ItemsOf(gltf, "accessors").Select(static accessor => NumberOf(accessor, "bufferView", missing: -1)));
        foreach (IGrouping<int, JsonElement> inBuffer in used.Select(view => views[view]).GroupBy(static view => NumberOf(view, "buffer", missing: 0)))
        {
            if ((uint)inBuffer.Key < (uint)buffers.Length && buffers[inBuffer.Key].TryGetProperty("uri", out JsonElement uri))
                EditDataUri(gltf, uri, text, EditViews);
            else
                EditViews(binary);

            void EditViews(Span<byte> buffer)
            {
                // Skip views that overlap. Honest files have none, and to read thousands of them would take hours.
                int done = 0;
                foreach (JsonElement view in inBuffer.OrderBy(static view => NumberOf(view, "byteOffset", missing: 0)))
                {
                    int offset = NumberOf(view, "byteOffset", missing: 0), length = NumberOf(view, "byteLength", missing: 0);
                    if (offset < done || length < 0 || length > buffer.Length - offset)
                        continue;

                    PhotoMetadata.RemoveInPlace(buffer.Slice(offset, length));
                    done = offset + length;
                }
            }
        }
    }

    /// <summary>Edits the content of a data URI, and writes it back into the text of the file.</summary>
    private static void EditDataUri(JsonElement gltf, JsonElement uri, Span<byte> text, Edit edit)
    {
        const string marker = ";base64,";
        string address = uri.ValueKind == JsonValueKind.String ? uri.GetString()! : "";
        int start = address.IndexOf(marker, StringComparison.OrdinalIgnoreCase) + marker.Length;
        byte[] content = new byte[address.Length];
        if (start < marker.Length || !address.StartsWith("data:", StringComparison.OrdinalIgnoreCase) || !Convert.TryFromBase64Chars(address.AsSpan(start), content, out int length))
            return;

        edit(content.AsSpan(0, length));
        ReadOnlySpan<byte> old = JsonMarshal.GetRawUtf8Value(uri);
        JsonMarshal.GetRawUtf8Value(gltf).Overlaps(old, out int at);

        // If the old text had escapes, the new one is shorter. Spaces may follow the closing quotation mark.
        byte[] fresh = Encoding.UTF8.GetBytes($"\"{address[..start]}{Convert.ToBase64String(content, 0, length)}\"");
        Span<byte> place = text.Slice(at, old.Length);
        place.Fill((byte)' ');
        fresh.CopyTo(place);
    }

    private static Span<byte> ChunkOf(Span<byte> glb, uint kind)
    {
        const int header = 12, chunkHeader = 8;
        for (long at = header, length; at + chunkHeader <= glb.Length; at += chunkHeader + length)
        {
            Span<byte> chunk = glb[(int)at..];
            length = BinaryPrimitives.ReadUInt32LittleEndian(chunk);
            if (BinaryPrimitives.ReadUInt32LittleEndian(chunk[4..]) == kind)
                return chunk[chunkHeader..(int)Math.Min(chunkHeader + length, chunk.Length)];
        }

        return default;
    }

    private static JsonElement[] ItemsOf(JsonElement gltf, string list) =>
        gltf.TryGetProperty(list, out JsonElement items) && items.ValueKind == JsonValueKind.Array ? [.. items.EnumerateArray()] : [];

    private static int NumberOf(JsonElement item, string name, int missing) =>
        item.TryGetProperty(name, out JsonElement value) && value.TryGetDouble(out double number) ? (int)number : missing;
}
