// What the server might tell: an answer that the development server never gives.
#pragma once
#include "model/told.h"

namespace zaro {

inline void tell(ToldAnswer& told, const Message& answer) {
  struct Opened : ToldAnswer {
    using ToldAnswer::keep;
  };
  (told.*&Opened::keep)(answer);
}

}  // namespace zaro
