using System.Text;

namespace Vantrel.Engine;

/// <summary>
/// The JSON in which designs keep the values of workshop parts. Other programs tell numbers by their form, so whole floats
/// keep a decimal place here; class names carry their module; a missing text or list is null.
/// </summary>
public sealed class DesignJson
{
    private static readonly RecordStyle Style = new(KeepsPoint: true, KeepsNull: true, KeepsModule: true);

    internal DesignJson()
    {
    }

    public string Write(object record) => Encoding.UTF8.GetString(RecordJson.WriteBytes(record, record.GetType(), Style, false, null));

    /// <inheritdoc cref="RecordJson.Fill(object, string, IReferenceResolver)"/>
    public void Fill(object record, string json) => RecordJson.Fill(record, json);
}
