using System.Text.Json;

namespace Vantrel.Engine;

/// <summary>How two kinds of files differ that are otherwise written alike.</summary>
/// <param name="KeepsPoint">Whole floats as 5.0 instead of 5.</param>
/// <param name="KeepsNull">Missing texts and lists as null instead of "" and [].</param>
/// <param name="KeepsModule">Class names with their module.</param>
internal readonly record struct RecordStyle(bool KeepsPoint = false, bool KeepsNull = false, bool KeepsModule = false);

/// <summary>Where a record is being written to.</summary>
/// <param name="ReferenceTo">Names what the record only points to, as an <see cref="IReferenceResolver"/> will find it.</param>
internal sealed record RecordOutput(Utf8JsonWriter Json, RecordStyle Style, Func<object, string>? ReferenceTo);
