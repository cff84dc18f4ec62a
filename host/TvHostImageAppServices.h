#pragma once

#include "core/codec/ImageFormatCodec.h"
#include "core/session/ORVISession.h"
#include "core/session/ProgressCallbackInterface.h"

/// What the host application asks of the library. Texts stay valid until the next call.
class TvHostImageAppServices {
 public:
  /// A fixed list of extensions, joined by ";". It lacks those of some formats.
  virtual wchar_t const* imageFileExtensions(bool refresh) = 0;
  /// "NAME:ext,ext;NAME:ext" for all formats.
  virtual wchar_t const* imageFilterString(bool refresh) = 0;
  virtual bool registerFormatCodec(Orvi::ImageFormatCodec& codec) = 0;
  virtual bool formatCodecRegistered(Orvi::ImageFormatCodec& codec) = 0;
  /// These two change nothing and answer false.
  virtual bool reRegisterFormatCodec(Orvi::ImageFormatCodec& codec) = 0;
  virtual bool unRegisterFormatCodec(Orvi::ImageFormatCodec& codec) = 0;
  virtual Orvi::ProgressCallbackInterface* registerProgressCallback(
      Orvi::ProgressCallbackInterface* callback) = 0;

 protected:
  ~TvHostImageAppServices() = default;
};

/// Defined by the host; the library only keeps the pointer.
class TvHostImageAppServicesEx;

/// The services, made when the library is loaded.
TvHostImageAppServices* getTvHostImageAppServices();
/// The current session, null when none could be made.
Orvi::ORVISession* pxorviGetOrviSession();
/// Calls the loader function while no object is set.
TvHostImageAppServicesEx* getTvHostImageAppServicesEx();
void setTvHostImageAppServicesEx(TvHostImageAppServicesEx* services);
void setTvHostImageAppServiceLoaderFuncPtr(void (*loader)());
