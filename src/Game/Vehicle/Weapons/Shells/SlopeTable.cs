namespace Vantrel.Core;

/// <summary>One curve of a table: values by strike angle, for a range of calibres relative to the plate's thickness.</summary>
internal interface ISlopeRow
{
    float CaliberToArmor { get; }
    int PointCount { get; }
    (float StrikeAngle, float Value) PointAt(int index);
}

internal static class SlopeTable
{
    /// <summary>Takes the last row whose ratio is reached, or else the first, and interpolates linearly between its points.</summary>
    public static float Read(IReadOnlyList<ISlopeRow> rows, float strikeAngle, float caliberToArmor)
    {
        if (rows.Count == 0)
            return 0;

        ISlopeRow row = rows[0];
        for (int i = 1; i < rows.Count; i++)
        {
            if (caliberToArmor >= rows[i].CaliberToArmor)
                row = rows[i];
        }

        if (row.PointCount == 0)
            return 0;

        (float Angle, float Value) below = row.PointAt(0);
        for (int i = 1; i < row.PointCount; i++)
        {
            (float Angle, float Value) above = row.PointAt(i);
            if (below.Angle <= strikeAngle && strikeAngle <= above.Angle)
                return above.Angle > below.Angle ? below.Value + (above.Value - below.Value) * (strikeAngle - below.Angle) / (above.Angle - below.Angle) : below.Value;
            below = above;
        }

        return below.Value;
    }
}
