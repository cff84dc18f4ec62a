#pragma once

#include <string>

#include "formats/common/text/PropertyStringProviderInterface.h"
#include "host/TvHostImageAppServices.h"

/// Starts the session, registers the built-in codecs and serves their texts.
class TvHostImageAppServicesFabric : public TvHostImageAppServices,
                                     public Orvi::PropertyStringProviderInterface {
 public:
  explicit TvHostImageAppServicesFabric(int tileMemoryKilobytes);
  TvHostImageAppServicesFabric(TvHostImageAppServicesFabric const&) = delete;
  TvHostImageAppServicesFabric& operator=(TvHostImageAppServicesFabric const&) = delete;

  wchar_t const* imageFileExtensions(bool refresh) override;
  wchar_t const* imageFilterString(bool refresh) override;
  bool registerFormatCodec(Orvi::ImageFormatCodec& codec) override;
  bool formatCodecRegistered(Orvi::ImageFormatCodec& codec) override;
  bool reRegisterFormatCodec(Orvi::ImageFormatCodec& codec) override;
  bool unRegisterFormatCodec(Orvi::ImageFormatCodec& codec) override;
  Orvi::ProgressCallbackInterface* registerProgressCallback(
      Orvi::ProgressCallbackInterface* callback) override;
  bool getString(Orvi::StringBuffer const& resourceFile, unsigned int number,
                 Orvi::StringBuffer& text) const override;
  ~TvHostImageAppServicesFabric() override;

  /// False when no session could be made.
  bool internalInitialize(int tileMemoryKilobytes);
  bool registerFormatCodecs(int tileMemoryKilobytes);
  void unInitialize();
  void unRegisterFormatCodecs();
  void LoadOrviResourceDll();
  void UnloadOrviResourceDll();
  /// The current session, which can be another than the one made here.
  Orvi::ORVISession* getOrviSession() const;
  static std::wstring combinePath(wchar_t const* folder, wchar_t const* name);

 protected:
  void forgetTexts();

 private:
  std::wstring filterString_;
  std::wstring extensionString_;
  bool initialized_ = false;
  bool codecsRegistered_ = false;
};
