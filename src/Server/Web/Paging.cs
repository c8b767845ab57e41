namespace Vantrel.Server;

/// <summary>The requested part of a list. Pages count from 1, and their size is limited.</summary>
public readonly struct Paging(int? page, int? limit, int usual)
{
    private const int MaxPageSize = 100, LastPage = 100_000;

    public int Page { get; } = Math.Clamp(page ?? 1, 1, LastPage);
    public int Limit { get; } = Math.Clamp(limit is > 0 ? limit.Value : usual, 1, MaxPageSize);
    public int Skip => (Page - 1) * Limit;

    public int Pages(int total) => (total + Limit - 1) / Limit;

    public bool HasNext(int total) => Page < Pages(total);
}
