using WorkshopNetwork.Common;

namespace Frontend.Runtime.Impl.WorkshopImpl.Query;

/// <summary>Whether the workshop has answered, refused, or could not be reached.</summary>
public enum WorkshopQueryStatus { Ok = 0, LogicError = 1, TransportError = 2 }

/// <summary>Result of a query to the workshop. After a failure, the value is the type's default.</summary>
public readonly record struct WorkshopQueryResult<T>(WorkshopQueryStatus Status, T Value, ErrorCode ErrorCode, string? Error)
{
    public bool Ok => Status == WorkshopQueryStatus.Ok;

    public static WorkshopQueryResult<T> Success(T value) => new(WorkshopQueryStatus.Ok, value, ErrorCode.ErrorCodeSuccess, null);

    public static WorkshopQueryResult<T> Logic(ErrorCode code) => new(WorkshopQueryStatus.LogicError, default!, code, code.ToString());

    public static WorkshopQueryResult<T> Transport(string? message) => new(WorkshopQueryStatus.TransportError, default!, ErrorCode.ErrorCodeInternalNetworkError, message);

    /// <summary>Converts a failure to another type of result.</summary>
    public WorkshopQueryResult<TOther> As<TOther>() =>
        Status == WorkshopQueryStatus.LogicError ? WorkshopQueryResult<TOther>.Logic(ErrorCode) : WorkshopQueryResult<TOther>.Transport(Error);
}

/// <summary>A page of the list of packages. MaxPage counts from 0.</summary>
public sealed class WorkshopModPackagePage
{
    public List<ModPackageQueryInfo> Items = [];
    public int MaxPage;
}

/// <summary>The address of a build, and the expected hash. The build may be newer than the requested one.</summary>
public readonly record struct WorkshopDownloadInfo(ModPackageFileMeta FileMeta, string Url, uint Hash);

/// <summary>A package that the server recommends, with the data that its card shows.</summary>
public sealed class WorkshopFeaturedPack
{
    public required ModPackageQueryInfo Info;
    public string CoverImageId = "";
    public float RecommendationRate;
    public int TotalReviews;
}
