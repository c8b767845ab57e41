/*
 * Numbers the outcomes of workshop requests; 0 means that none was set, so success is 1 and must
 * be tested for explicitly.
 */
namespace WorkshopNetwork.Common;

public enum ErrorCode
{
    ErrorCodeUnspecified = 0,
    ErrorCodeSuccess = 1,
    ErrorCodeFileNotFound = 2,
    ErrorCodeInvalidUser = 3,
    ErrorCodeNotPackageOwner = 4,
    ErrorCodeInvalidVersion = 5,
    ErrorCodeInvalidFile = 6,
    ErrorCodeExistingFile = 7,
    ErrorCodeInternalNetworkError = 8,
    ErrorCodeShareCodeNotExist = 9,
    ErrorCodeOverSizeLimit = 10
}
