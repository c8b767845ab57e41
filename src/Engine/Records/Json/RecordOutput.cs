using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>Differences between two kinds of JSON files that are otherwise written alike.</summary>
/// <param name="KeepsPoint">Whether whole floats are written as 5.0 instead of 5.</param>
/// <param name="KeepsNull">Whether missing texts and lists are written as null instead of "" and [].</param>
/// <param name="KeepsModule">Whether class names are written with their module.</param>
internal readonly record struct RecordStyle(bool KeepsPoint = false, bool KeepsNull = false, bool KeepsModule = false);

/// <summary>Destination and style of a record that is being written.</summary>
/// <param name="ReferenceTo">Names an object that the record only refers to, so that an <see cref="IReferenceResolver"/> can find it.</param>
internal sealed record RecordOutput(Utf8JsonWriter Json, RecordStyle Style, Func<object, string>? ReferenceTo);
